import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import { useId } from 'react';
import AppButton from './AppButton.tsx';

interface Props {
  open: boolean;
  /** The user is in another application: the dialog waits without taking the focus. */
  background?: boolean;
  /** The choice that was made is under way. */
  busy?: boolean;
  title: string;
  body: string;
  /** The main one last. */
  choices: { label: string; choose(): void }[];
  /** Called for Escape, and for a click beside the dialog. */
  onClose(): void;
}

/** Opens by itself to say something, and offers what can be done about it. */
export const ReminderDialog = (props: Props) => {
  const { open, background = false, busy = false, title, body, choices, onClose } = props;
  const titleId = useId();
  return (
    <Dialog
      open={open}
      onClose={busy ? undefined : onClose}
      disableAutoFocus={background}
      disableEnforceFocus={background}
      disableRestoreFocus={background}
      aria-labelledby={titleId}
    >
      <DialogTitle id={titleId}>{title}</DialogTitle>
      <DialogContent>
        <DialogContentText>{body}</DialogContentText>
      </DialogContent>
      <DialogActions>
        {choices.map(({ label, choose }, at) => (
          <AppButton
            key={label}
            className={at === choices.length - 1 ? 'main-btn-primary' : 'main-btn-secondary'}
            disabled={busy}
            onClick={choose}
          >
            {label}
          </AppButton>
        ))}
      </DialogActions>
    </Dialog>
  );
};
