import ErrorOutlineOutlined from '@mui/icons-material/ErrorOutlineOutlined';
import Box from '@mui/material/Box';
import type { ReactNode } from 'react';

/** A hint for somebody whose attempt went wrong; the sign stays with the first word. */
export const WarningLine = ({ children }: { children: ReactNode }) => (
  <Box component="span" sx={{ color: 'text.primary' }}>
    <ErrorOutlineOutlined
      aria-hidden
      sx={{ marginInlineEnd: 1, verticalAlign: 'text-bottom', color: 'warning.main' }}
    />
    {children}
  </Box>
);
