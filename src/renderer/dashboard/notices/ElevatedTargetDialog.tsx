import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import { useId } from 'react';
import { useTranslate } from '../../foundation/translation.tsx';
import AppButton from '../../ui/AppButton.tsx';

interface Props {
  open: boolean;
  /** The user is in another application: the dialog waits without taking the focus. */
  background?: boolean;
  /** The restart has been asked for. */
  busy?: boolean;
  onRestart(): void;
  onNotNow(): void;
  onDontShow(): void;
}

/** Explains why nothing expands in a program that runs as administrator, and what helps. */
export const ElevatedTargetDialog = (props: Props) => {
  const { open, background = false, busy = false, onRestart, onNotNow, onDontShow } = props;
  const t = useTranslate();
  const titleId = useId();
  return (
    <Dialog
      open={open}
      onClose={busy ? undefined : onNotNow}
      disableAutoFocus={background}
      disableEnforceFocus={background}
      disableRestoreFocus={background}
      aria-labelledby={titleId}
    >
      <DialogTitle id={titleId}>{t('elevatedTarget.title')}</DialogTitle>
      <DialogContent>
        <DialogContentText>{t('elevatedTarget.body')}</DialogContentText>
      </DialogContent>
      <DialogActions sx={{ gap: 1, p: 2 }}>
        <AppButton className="main-btn-secondary" disabled={busy} onClick={onDontShow}>
          {t('elevatedTarget.dontShow')}
        </AppButton>
        <AppButton className="main-btn-secondary" disabled={busy} onClick={onNotNow}>
          {t('elevatedTarget.notNow')}
        </AppButton>
        <AppButton className="main-btn-primary" disabled={busy} onClick={onRestart}>
          {t('common.restartAsAdmin')}
        </AppButton>
      </DialogActions>
    </Dialog>
  );
};
