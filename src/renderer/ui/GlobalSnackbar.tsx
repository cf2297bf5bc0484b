import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import Close from '@mui/icons-material/Close';
import ErrorOutlined from '@mui/icons-material/ErrorOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import WarningAmberOutlined from '@mui/icons-material/WarningAmberOutlined';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Portal from '@mui/material/Portal';
import Snackbar from '@mui/material/Snackbar';
import type { SxProps, Theme } from '@mui/material/styles';
import { useState } from 'react';
import { setSnackbarMessage } from '../foundation/actions/setSnackbarMessage.ts';
import type { Severity, SnackbarCall } from '../foundation/slices/snackbarReducer.ts';
import { useAppDispatch, useShared } from '../foundation/storeHooks.ts';
import { useTranslate } from '../foundation/translation.tsx';
import { runSnackbarCall } from './snackbarActions.ts';

const MIN_MS = 2500;
const MS_PER_CHARACTER = 150;

export const displayTime = (message: string | string[]): number =>
  Math.max(MIN_MS, MS_PER_CHARACTER * String(message).length);

const LOOKS = {
  success: { Icon: CheckCircleOutlined, colour: '#2e7d32' },
  error: { Icon: ErrorOutlined, colour: 'error.dark' },
  info: { Icon: InfoOutlined, colour: 'primary.main' },
  warning: { Icon: WarningAmberOutlined, colour: '#b26a00' },
} satisfies Record<Severity, unknown>;

const bar = (colour: string): SxProps<Theme> => ({
  display: 'flex',
  alignItems: 'center',
  gap: 1.5,
  maxWidth: 720,
  py: 1,
  pl: 2,
  pr: 1,
  borderRadius: '12px',
  bgcolor: colour,
  color: '#fff',
  boxShadow: '0 8px 24px rgba(0, 0, 0, 0.28)',
  '& svg': { flex: 'none' },
});

/** What the button needs besides its label. */
const leadsSomewhere = (cta?: SnackbarCall | null): cta is SnackbarCall =>
  Boolean(cta?.label && (cta.to || cta.action));

/** The window's one short message. A newer one replaces it. */
export const GlobalSnackbar = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const current = useShared((state) => state.snackbarReducer);
  const opened = Boolean(current.message?.length);
  // While it fades out, the bar looks as it did.
  const [last, setLast] = useState(current);
  if (opened && last !== current) setLast(current);
  const { message, type = 'info', cta } = opened ? current : last;

  const close = () => dispatch(setSnackbarMessage(null));
  const { Icon, colour } = LOOKS[type];
  const lines = Array.isArray(message) ? message : [message ?? ''];
  return (
    // Beside an open dialog: what lies below it is silent for screen readers.
    <Portal>
      <Snackbar
        key={String(message)}
        open={opened}
        anchorOrigin={{ vertical: 'top', horizontal: 'center' }}
        // Also while another window has the keyboard: nobody comes back for it.
        disableWindowBlurListener
        autoHideDuration={displayTime(message ?? '')}
        onClose={close}
        sx={{ width: 'max-content', maxWidth: '92vw' }}
      >
        <Box role={type === 'error' ? 'alert' : 'status'} sx={bar(colour)}>
          <Icon aria-hidden />
          <Box sx={{ flex: 1, minWidth: 0, '& p': { m: 0 } }}>
            {lines.map((line) => (
              <p key={line}>{line}</p>
            ))}
          </Box>
          {leadsSomewhere(cta) && (
            <button
              type="button"
              className="main-btn"
              style={{ minHeight: '3.2rem', borderColor: '#fff', background: 'transparent' }}
              onClick={() => {
                close();
                void dispatch(runSnackbarCall(cta));
              }}
            >
              {cta.label}
            </button>
          )}
          <IconButton aria-label={t('common.closeAria')} color="inherit" onClick={close}>
            <Close />
          </IconButton>
        </Box>
      </Snackbar>
    </Portal>
  );
};
