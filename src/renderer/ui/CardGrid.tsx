import Box from '@mui/material/Box';
import type { ReactNode } from 'react';

interface Props {
  /** Of a card, in pixels. */
  minWidth?: number;
  busy?: boolean;
  /** List items. */
  children: ReactNode;
}

/** A list of cards, as many beside each other as there is room for. */
export const CardGrid = ({ minWidth = 280, busy = false, children }: Props) => (
  <Box
    component="ul"
    aria-busy={busy}
    sx={{
      display: 'grid',
      gridTemplateColumns: `repeat(auto-fill, minmax(min(${minWidth}px, 100%), 1fr))`,
      gap: 2,
      m: 0,
      p: 0,
      listStyle: 'none',
    }}
  >
    {children}
  </Box>
);
