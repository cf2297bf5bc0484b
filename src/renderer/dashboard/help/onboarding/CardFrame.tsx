import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId } from 'react';

interface Props {
  /** A small line above the title. */
  stage?: string;
  icon?: ReactNode;
  title: string;
  children: ReactNode;
  /** Buttons beside the text. */
  actions?: ReactNode;
  closeLabel: string;
  onClose(): void;
  closeDisabled?: boolean;
}

/** How the cards above the user's snippets look. */
export const CardFrame = (props: Props) => {
  const { stage, icon, title, children, actions, closeLabel, onClose, closeDisabled } = props;
  const titleId = useId();
  return (
    <Box
      component="section"
      aria-labelledby={titleId}
      sx={{
        position: 'relative',
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'center',
        gap: 2,
        mb: 2,
        p: 2,
        // Leaves room for the button that closes the card.
        pr: 6,
        border: 1,
        borderColor: 'divider',
        borderRadius: '16px',
        bgcolor: 'action.hover',
      }}
    >
      <Box sx={{ flex: '1 1 360px', minWidth: 0 }}>
        {stage && <Box sx={{ color: 'info.main', fontSize: '1.2rem', fontWeight: 700 }}>{stage}</Box>}
        <Typography
          id={titleId}
          component="h2"
          variant="h6"
          sx={{ display: 'flex', alignItems: 'center', gap: 1.25 }}
        >
          {icon}
          {title}
        </Typography>
        <Box sx={{ mt: 0.5, color: 'text.secondary' }}>{children}</Box>
      </Box>
      {actions && <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5 }}>{actions}</Box>}
      <IconButton
        aria-label={closeLabel}
        disabled={closeDisabled}
        onClick={onClose}
        sx={{ position: 'absolute', top: 6, right: 6 }}
      >
        <Close />
      </IconButton>
    </Box>
  );
};
