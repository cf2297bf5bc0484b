import Box from '@mui/material/Box';
import type { Theme } from '@mui/material/styles';
import type { SystemStyleObject } from '@mui/system';
import type { ReactNode } from 'react';

export const keyCapStyles: SystemStyleObject<Theme> = {
  display: 'inline-block',
  maxWidth: '100%',
  px: 1,
  py: 0.25,
  borderRadius: 0.6,
  border: 1,
  borderColor: 'divider',
  bgcolor: 'action.hover',
  fontFamily: 'monospace',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  verticalAlign: 'middle',
};

export const KeyCap = ({ children }: { children: ReactNode }) => (
  <Box component="kbd" dir="auto" sx={keyCapStyles}>
    {children}
  </Box>
);
