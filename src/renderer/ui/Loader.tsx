import CircularProgress from '@mui/material/CircularProgress';
import type { CSSProperties } from 'react';
import { useTranslate } from '../foundation/translation.tsx';

interface Props {
  className?: string;
  style?: CSSProperties;
  /** Around the spinner. */
  padding?: CSSProperties['padding'];
  width?: string;
  height?: string;
  color?: string;
}

const Loader = ({ className, style, padding = '5rem', width = '4rem', height = '4rem', color }: Props) => {
  const t = useTranslate();
  return (
    <div
      className={className}
      style={{ display: 'flex', justifyContent: 'center', alignItems: 'center', padding, ...style }}
    >
      <CircularProgress aria-label={t('common.loading')} style={{ width, height, ...(color && { color }) }} />
    </div>
  );
};

export default Loader;
