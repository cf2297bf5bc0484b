import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Typography from '@mui/material/Typography';
import type { ReactNode, Ref } from 'react';
import { useLocale } from '#renderer/foundation/translation.tsx';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';
import { CreditsExplanation } from './CreditsExplanation.tsx';

interface Props {
  credits: number;
  loading: boolean;
  label?: string;
  /** What these credits are for. */
  info?: ReactNode;
  balanceRef?: Ref<HTMLSpanElement>;
}

export const AICreditRow = ({ credits, loading, label, info, balanceRef }: Props) => {
  const { t, locale } = useLocale();
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, py: 1.5 }}>
      <Typography component="h3" sx={{ display: 'flex', alignItems: 'center', gap: 1, flex: 1 }}>
        {label ?? t('profile.aiCredits')}
        <InfoPopup>{info ?? <CreditsExplanation />}</InfoPopup>
      </Typography>
      <Typography component="span" variant="h5" aria-busy={loading} ref={balanceRef}>
        {loading ? (
          <CircularProgress aria-label={t('common.loading')} size="1.7rem" />
        ) : (
          credits.toLocaleString(locale)
        )}
      </Typography>
    </Box>
  );
};
