import LinearProgress from '@mui/material/LinearProgress';
import { useTranslate } from '../foundation/translation.tsx';

/** Keeps its place, and shows only what takes long enough to be wondered about. */
export const SlowLoadLine = ({ loading }: { loading: boolean }) => {
  const t = useTranslate();
  return (
    <LinearProgress
      // What moves unseen would cost a seventh of a core all day.
      variant={loading ? 'indeterminate' : 'determinate'}
      value={0}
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
