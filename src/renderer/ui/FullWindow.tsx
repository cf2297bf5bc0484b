import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

interface Props {
  role?: 'alert' | 'status';
  picture?: ReactNode;
  title: ReactNode;
  children?: ReactNode;
}

/** One message in the middle of an otherwise empty window. */
export const FullWindow = ({ role, picture, title, children }: Props) => (
  <Box
    component="main"
    sx={{
      display: 'flex',
      flexDirection: 'column',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 2,
      minHeight: '100vh',
      p: 4,
      textAlign: 'center',
      '& p': { m: 0, mb: 1, color: 'text.secondary' },
    }}
  >
    {picture}
    <Box role={role}>
      <Typography variant="h4" component="h1" sx={{ maxWidth: 560 }}>
        {title}
      </Typography>
    </Box>
    {children}
  </Box>
);
