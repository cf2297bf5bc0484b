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
  onTurnOn(): void;
  onNotNow(): void;
  onDontRemind(): void;
}

export const OffReminderDialog = (props: Props) => {
  const { open, background = false, onTurnOn, onNotNow, onDontRemind } = props;
  const t = useTranslate();
  const titleId = useId();
  return (
    <Dialog
      open={open}
      onClose={onNotNow}
      disableAutoFocus={background}
      disableEnforceFocus={background}
      disableRestoreFocus={background}
      aria-labelledby={titleId}
    >
      <DialogTitle id={titleId}>{t('offReminder.modalTitle')}</DialogTitle>
      <DialogContent>
        <DialogContentText>{t('offReminder.modalBody')}</DialogContentText>
      </DialogContent>
      <DialogActions sx={{ gap: 1, p: 2 }}>
        <AppButton className="main-btn-secondary" onClick={onDontRemind}>
          {t('offReminder.dontRemind')}
        </AppButton>
        <AppButton className="main-btn-secondary" onClick={onNotNow}>
          {t('offReminder.notNow')}
        </AppButton>
        <AppButton className="main-btn-primary" autoFocus={!background} onClick={onTurnOn}>
          {t('offReminder.turnOn')}
        </AppButton>
      </DialogActions>
    </Dialog>
  );
};
