import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import { useId } from 'react';
import { useTranslate } from '../foundation/translation.tsx';
import AppButton from './AppButton.tsx';

interface Props {
  open: boolean;
  /** What closes, in a sentence. */
  message?: string;
  /** What the main button says, where it does more than save. */
  saveLabel?: string;
  onStay(): void;
  onDiscard(): void;
  /** Absent where the form has several ways to save. */
  onSave?(): void;
}

export const UnsavedChangesDialog = ({ open, message, saveLabel, onStay, onDiscard, onSave }: Props) => {
  const t = useTranslate();
  const titleId = useId();
  return (
    <Dialog
      open={open}
      onClose={onStay}
      // A form that is given up closes first, and the page has the keyboard again: it must not be taken back.
      disableEnforceFocus
      aria-labelledby={titleId}
    >
      <DialogTitle id={titleId}>{t('manageResources.unsavedChangesTitle')}</DialogTitle>
      {message && (
        <DialogContent>
          <DialogContentText>{message}</DialogContentText>
        </DialogContent>
      )}
      <DialogActions>
        <AppButton className="main-btn-secondary" onClick={onDiscard}>
          {t('manageResources.discard')}
        </AppButton>
        <AppButton className="main-btn-primary" autoFocus onClick={onSave ?? onStay}>
          {onSave ? (saveLabel ?? t('manageResources.saveAndClose')) : t('common.cancel')}
        </AppButton>
      </DialogActions>
    </Dialog>
  );
};
