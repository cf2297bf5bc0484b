import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { visuallyHidden } from './visuallyHidden.ts';

interface Props {
  icon: ReactNode;
  title: string;
  /** What is read out in place of a title that changes every second. */
  spoken?: string;
  children?: ReactNode;
  /** Buttons, the main one last. */
  actions?: ReactNode;
  close?: { label: string; onClick(): void };
  className?: string;
}

/** A notice above the screens. It takes its own room, so that it covers nothing. */
export const NoticeStrip = ({ icon, title, spoken, children, actions, close, className }: Props) => (
  <Box
    role="status"
    aria-live="polite"
    className={className}
    sx={{
      display: 'flex',
      flexWrap: 'wrap',
      alignItems: 'center',
      gap: 2,
      px: 4,
      py: 1.5,
      borderBottom: 1,
      borderColor: 'divider',
      bgcolor: 'action.hover',
    }}
  >
    <Box aria-hidden sx={{ display: 'flex', color: 'primary.main' }}>
      {icon}
    </Box>
    <Box sx={{ flex: '1 1 320px', minWidth: 0 }}>
      <Typography sx={{ fontWeight: 700 }} aria-hidden={spoken !== undefined}>
        {title}
      </Typography>
      {spoken !== undefined && (
        <Box component="span" sx={visuallyHidden}>
          {spoken}
        </Box>
      )}
      {children && (
        <Typography variant="body2" color="textSecondary" sx={{ overflowWrap: 'anywhere' }}>
          {children}
        </Typography>
      )}
    </Box>
    {actions && <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5 }}>{actions}</Box>}
    {close && (
      <IconButton size="small" aria-label={close.label} onClick={close.onClick}>
        <Close fontSize="small" />
      </IconButton>
    )}
  </Box>
);
