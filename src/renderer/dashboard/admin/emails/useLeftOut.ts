import type { Recipients } from '#renderer/dashboard/data/emailActions.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';

/** Says how many a mail went to, and why not to the others. Nothing when it went to all. */
export const useLeftOut = () => {
  const { t, number } = useLocale();
  return ({ total, leftOut }: Recipients): string => {
    const { noMail = 0, unconfirmed = 0 } = leftOut ?? {};
    if (!noMail && !unconfirmed) return '';
    const counts = { total: number(total), noMail: number(noMail), unconfirmed: number(unconfirmed) };
    return t('adminDashboard.emails.leftOut', counts);
  };
};
