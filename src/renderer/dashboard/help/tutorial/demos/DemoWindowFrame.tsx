import Box from '@mui/material/Box';
import { alpha } from '@mui/material/styles';
import type { ReactNode } from 'react';

interface Props {
  children: ReactNode;
  /** A ring around the field, for the moment in which something has expanded. */
  flash?: boolean;
  rtl?: boolean;
}

const CONTROLS = ['#f1716a', '#f5b93f', '#5cb85c'];

/** Some other application's window, with a field to type in. */
export const DemoWindowFrame = ({ children, flash = false, rtl = false }: Props) => (
  <Box
    sx={{
      width: '100%',
      border: 1,
      borderColor: 'divider',
      borderRadius: '16px',
      overflow: 'hidden',
      textAlign: 'start',
    }}
  >
    <Box
      aria-hidden
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 0.75,
        height: 25,
        px: 1.5,
        bgcolor: 'action.selected',
      }}
    >
      {CONTROLS.map((color) => (
        <Box key={color} sx={{ width: 9, height: 9, borderRadius: '50%', bgcolor: color }} />
      ))}
    </Box>
    <Box sx={{ p: 1.25 }}>
      <Box
        dir={rtl ? 'rtl' : 'ltr'}
        sx={({ palette }) => ({
          display: 'flex',
          flexDirection: 'column',
          justifyContent: 'center',
          minHeight: 64,
          px: 1.5,
          py: 1,
          border: 2,
          borderColor: 'primary.main',
          borderRadius: '10px',
          boxShadow: `0 0 0 ${flash ? 8 : 0}px ${alpha(palette.primary.main, flash ? 0.38 : 0)}`,
          transition: 'box-shadow 420ms',
        })}
      >
        {children}
      </Box>
    </Box>
  </Box>
);
