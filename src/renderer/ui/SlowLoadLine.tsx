import LinearProgress from '@mui/material/LinearProgress';
import { useTranslate } from '../foundation/translation.tsx';

/** Keeps its place, and shows only what takes long enough to be wondered about. */
export const SlowLoadLine = ({ loading }: { loading: boolean }) => {
  const t = useTranslate();
  return (
    <LinearProgress
      aria-label={t('common.loading')}
      aria-hidden={!loading}
      sx={{
        height: 2,
        flex: 'none',
        opacity: loading ? 1 : 0,
        transition: 'opacity 0s',
        ...(loading && { transitionDelay: '400ms' }),
      }}
    />
  );
};
