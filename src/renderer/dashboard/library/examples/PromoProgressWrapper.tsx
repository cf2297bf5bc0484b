import Box from '@mui/material/Box';
import LinearProgress from '@mui/material/LinearProgress';
import Paper from '@mui/material/Paper';
import Typography from '@mui/material/Typography';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { accentColor } from '#renderer/ui/theme.ts';

const SUBMISSIONS_A_CODE = 100;

/** How far the user's accepted examples are from the next promo code. */
export const PromoProgressWrapper = () => {
  const t = useTranslate();
  const { resourcePromoExamplesCount: count, resourcePromoExamplesCountLoader: loading } = useDashboard(
    (state) => state.resourceExamplesReducer,
  );
  const progress = count % SUBMISSIONS_A_CODE;
  return (
    <Paper variant="outlined" sx={{ p: 2, textAlign: 'center' }}>
      {loading ? (
        <Loader />
      ) : (
        <>
          <Box sx={{ display: 'flex', justifyContent: 'center', alignItems: 'center', gap: 1 }}>
            {t('promoProgress.totalAccepted', { count })}
            <InfoPopup>{t('promoProgress.tooltip')}</InfoPopup>
          </Box>
          <Typography>
            <Box component="strong" sx={{ color: accentColor }}>
              {Math.floor(count / SUBMISSIONS_A_CODE)}
            </Box>{' '}
            {t('promoProgress.codesEarned')}
          </Typography>
          <Typography variant="body2" color="textSecondary" sx={{ my: 1 }}>
            {t('promoProgress.remaining', { remaining: SUBMISSIONS_A_CODE - progress })}
          </Typography>
          <LinearProgress variant="determinate" aria-hidden value={progress} />
        </>
      )}
    </Paper>
  );
};
