import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import { useId } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';

interface Props {
  open: boolean;
  onStay(): void;
  onDiscard(): void;
  onSave(): void;
}

export const UnsavedChangesDialog = ({ open, onStay, onDiscard, onSave }: Props) => {
  const t = useTranslate();
  const titleId = useId();
  return (
    <Dialog open={open} onClose={onStay} aria-labelledby={titleId}>
      <DialogTitle id={titleId}>{t('manageResources.unsavedChangesTitle')}</DialogTitle>
      <DialogContent>
        <DialogContentText>{t('manageResources.unsavedChangesMessage')}</DialogContentText>
      </DialogContent>
      <DialogActions sx={{ gap: 1, p: 2 }}>
        <AppButton className="main-btn-secondary" onClick={onDiscard}>
          {t('manageResources.discard')}
        </AppButton>
        <AppButton className="main-btn-primary" autoFocus onClick={onSave}>
          {t('manageResources.saveAndClose')}
        </AppButton>
      </DialogActions>
    </Dialog>
  );
};
