import Box from '@mui/material/Box';
import type { ReactNode } from 'react';

interface Props {
  left: ReactNode;
  right: ReactNode;
}

/** Cards in two columns, in a narrow window in one. */
export const CardColumns = ({ left, right }: Props) => (
  <Box
    sx={{
      display: 'grid',
      gridTemplateColumns: 'repeat(auto-fit, minmax(min(100%, 420px), 1fr))',
      alignItems: 'start',
      gap: 3,
    }}
  >
    <Box sx={{ display: 'grid', gap: 3, minWidth: 0 }}>{left}</Box>
    <Box sx={{ display: 'grid', gap: 3, minWidth: 0 }}>{right}</Box>
  </Box>
);
