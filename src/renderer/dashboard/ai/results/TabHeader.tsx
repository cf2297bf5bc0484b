import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

interface Props {
  title: string;
  lead: string;
  children: ReactNode;
}

export const TabHeader = ({ title, lead, children }: Props) => (
  <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, mb: 2 }}>
    <Box sx={{ flex: '1 1 300px', minWidth: 0 }}>
      <Typography component="h2" variant="h6">
        {title}
      </Typography>
      <Typography color="textSecondary">{lead}</Typography>
    </Box>
    {children}
  </Box>
);
