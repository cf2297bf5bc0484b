import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import LinearProgress from '@mui/material/LinearProgress';
import type { ReactNode } from 'react';
import { useLocale, useTranslate } from '../foundation/translation.tsx';

interface BarProps {
  loading: boolean;
  /** The words that say the same as the bar. */
  children: ReactNode;
  value: number;
  max: number;
  className?: string | undefined;
}

/** How full something with a limit is. */
export const LimitBar = ({ loading, children, value, max, className }: BarProps) => {
  const t = useTranslate();
  return (
    <Box className={className} sx={{ minWidth: 180 }}>
      {loading ? (
        <CircularProgress size={18} aria-label={t('common.loading')} />
      ) : (
        <>
          <Box sx={{ mb: 0.5, color: 'text.secondary' }}>{children}</Box>
          <LinearProgress
            variant="determinate"
            aria-hidden
            value={max > 0 ? Math.min((100 * value) / max, 100) : 0}
            sx={{ height: 4, borderRadius: 1 }}
          />
        </>
      )}
    </Box>
  );
};

interface Props {
  loader: boolean;
  value: number | undefined;
  max: number;
  /** What is counted, in the plural. */
  entity: string;
  className?: string;
}

export const QuantityProgressBar = ({ loader, value, max, entity, className }: Props) => {
  const { t, number } = useLocale();
  if (!loader && typeof value !== 'number') return null;
  return (
    <LimitBar loading={loader} value={value ?? 0} max={max} className={className}>
      {`${number(value ?? 0)} ${t('progressBar.outOf')} ${number(max)} ${entity}`}
    </LimitBar>
  );
};
