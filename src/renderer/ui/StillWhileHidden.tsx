import GlobalStyles from '@mui/material/GlobalStyles';
import { useSyncExternalStore } from 'react';

const still = { '*, ::before, ::after': { animation: 'none !important', transition: 'none !important' } };

const follow = (change: () => void) => {
  document.addEventListener('visibilitychange', change);
  return () => document.removeEventListener('visibilitychange', change);
};

/**
 * A window that stays open behind the others all day draws no frames, and only a frame ends an animation. Until then the
 * browser keeps what it moved, such as each spinner and field, with the whole screen around it.
 */
export const StillWhileHidden = () =>
  useSyncExternalStore(follow, () => document.visibilityState === 'hidden') ? (
    <GlobalStyles styles={still} />
  ) : null;
