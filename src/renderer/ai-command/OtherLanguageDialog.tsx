import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';

interface Props {
  onClose(): void;
  onChoose(language: string): void;
}

export const OtherLanguageDialog = ({ onClose, onChoose }: Props) => {
  const t = useTranslate();
  const [language, setLanguage] = useState('');
  return (
    <Dialog open onClose={onClose} fullWidth maxWidth="xs">
      <form
        onSubmit={(event) => {
          event.preventDefault();
          if (!language.trim()) return;
          onClose();
          onChoose(language.trim());
        }}
      >
        <DialogTitle>{t('aiCommand.presetTranslateOtherTitle')}</DialogTitle>
        <DialogContent>
          <TextField
            fullWidth
            autoFocus
            label={t('aiCommand.presetTranslateOtherField')}
            value={language}
            onChange={({ target }) => setLanguage(target.value)}
          />
        </DialogContent>
        <DialogActions>
          <AppButton className="main-btn-secondary" onClick={onClose}>
            {t('common.cancel')}
          </AppButton>
          <AppButton type="submit" className="main-btn-primary" disabled={!language.trim()}>
            {t('aiCommand.presetTranslateOtherConfirm')}
          </AppButton>
        </DialogActions>
      </form>
    </Dialog>
  );
};
