import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId } from 'react';

interface Props {
  title: string;
  lead?: ReactNode;
  /** What stands here can't be taken back. */
  dangerous?: boolean;
  children: ReactNode;
}

/** A card of settings that belong together, under the name by which people look for them. */
export const SettingsSection = ({ title, lead, dangerous = false, children }: Props) => {
  const id = useId();
  return (
    <Box
      component="section"
      aria-labelledby={id}
      sx={{
        border: 1,
        borderColor: dangerous ? 'error.main' : 'divider',
        borderRadius: '16px',
        px: 2.5,
        pt: 2,
        pb: 1,
      }}
    >
      <Typography
        id={id}
        component="h2"
        sx={{
          fontSize: '1.2rem',
          fontWeight: 700,
          lineHeight: 1.5,
          letterSpacing: '0.06em',
          textTransform: 'uppercase',
          color: dangerous ? 'error.main' : 'text.secondary',
        }}
      >
        {title}
      </Typography>
      {lead && (
        <Typography color="textSecondary" sx={{ mt: 0.5 }}>
          {lead}
        </Typography>
      )}
      <Box sx={{ mt: 1, '& > * + *': { borderTop: 1, borderColor: 'divider' } }}>{children}</Box>
    </Box>
  );
};
