import InboxOutlined from '@mui/icons-material/InboxOutlined';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

interface Props {
  /** An icon of @mui/icons-material. */
  icon?: ReactNode;
  title: string;
  children?: ReactNode;
  /** A button or a link that leads on from here. */
  action?: ReactNode;
  /** A failure is read out as soon as it shows. */
  role?: 'alert' | 'status';
}

/** In place of what a screen would list: nothing there yet, nothing found, or a failure. */
export const EmptyState = ({ icon = <InboxOutlined />, title, children, action, role }: Props) => (
  <Box
    role={role}
    sx={{
      display: 'flex',
      flexDirection: 'column',
      alignItems: 'center',
      gap: 1,
      maxWidth: 420,
      mx: 'auto',
      px: 3,
      py: 7,
      textAlign: 'center',
    }}
  >
    <Box
      aria-hidden
      sx={{
        display: 'grid',
        placeItems: 'center',
        width: 64,
        height: 64,
        mb: 1.5,
        borderRadius: '50%',
        bgcolor: 'action.hover',
        color: 'primary.main',
        '& svg': { fontSize: '2.8rem' },
      }}
    >
      {icon}
    </Box>
    <Typography variant="h6" component="h2">
      {title}
    </Typography>
    {children && (
      <Typography component="div" color="textSecondary">
        {children}
      </Typography>
    )}
    {action && <Box sx={{ mt: 2 }}>{action}</Box>}
  </Box>
);
