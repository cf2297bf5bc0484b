import { adminGetAIErrorsByUser } from '#renderer/dashboard/data/adminActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { Id } from '#shared/records.ts';
import { AIErrorList } from './AIErrorList.tsx';

/** One user's runs of AI features that failed. */
export const UserAIErrorsTable = ({ userId }: { userId: Id }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  return (
    <AIErrorList
      label={t('adminDashboard.users.aiErrorsTab')}
      searchLabel={t('adminDashboard.aiErrors.messageLabel')}
      of={userId}
      load={(query) => dispatch(adminGetAIErrorsByUser(userId, query))}
    />
  );
};
