import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId } from 'react';

interface Props {
  title: string;
  lead?: ReactNode;
  children: ReactNode;
}

/** A card of settings that belong together, under the name by which people look for them. */
export const SettingsSection = ({ title, lead, children }: Props) => {
  const id = useId();
  return (
    <Box
      component="section"
      aria-labelledby={id}
      sx={{ border: 1, borderColor: 'divider', borderRadius: '16px', px: 2.5, pt: 2, pb: 1 }}
    >
      <Typography id={id} variant="h6" component="h2">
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
