import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';

/** What a credit buys, for the panel behind an information mark. */
export const CreditsExplanation = ({ note, children }: { note?: string; children?: ReactNode }) => {
  const t = useTranslate();
  return (
    <>
      {note && <Typography sx={{ mb: 1 }}>{note}</Typography>}
      <Typography component="h3" variant="h6">
        💡 {t('profile.understandingAiCredits')}
      </Typography>
      <Typography sx={{ mt: 0.5 }}>{t('profile.aiCreditsTooltipLong')}</Typography>
      <ul style={{ margin: '0.8rem 0', paddingLeft: '2rem' }}>
        <li>{t('profile.creditBullet1')}</li>
        <li>{t('profile.creditBullet2')}</li>
        <li>{t('profile.creditBullet3')}</li>
      </ul>
      <Typography>{t('profile.aiCreditsInShort')}</Typography>
      {children}
    </>
  );
};
