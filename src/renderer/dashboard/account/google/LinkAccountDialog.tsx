import Close from '@mui/icons-material/Close';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import IconButton from '@mui/material/IconButton';
import { type FormEvent, useId, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { PasswordField } from '#renderer/ui/form/PasswordField.tsx';
import type { TextKey } from '#shared/translationTable.ts';
import type { GoogleSignIn } from './useGoogleSignIn.ts';

export const LinkAccountDialog = ({ google }: { google: GoogleSignIn }) => {
  const { busy, pendingLink, link, dropLink } = google;
  const t = useTranslate();
  const titleId = useId();
  const [password, setPassword] = useState('');
  const [visible, setVisible] = useState(false);
  const [trouble, setTrouble] = useState('');

  const close = () => {
    if (busy) return;
    dropLink();
    setPassword('');
    setTrouble('');
  };

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (busy || !password) return;
    setTrouble('');
    const wrong = await link(password);
    if (wrong) setTrouble(wrong);
    else setPassword('');
  };

  return (
    <Dialog open={Boolean(pendingLink)} onClose={close} aria-labelledby={titleId} fullWidth maxWidth="xs">
      <form noValidate onSubmit={(event) => void submit(event)}>
        <DialogTitle id={titleId} sx={{ pr: 7 }}>
          {t('auth.linkGoogleAccount')}
        </DialogTitle>
        <IconButton
          aria-label={t('common.closeAria')}
          disabled={busy}
          onClick={close}
          sx={{ position: 'absolute', top: 9, right: 12 }}
        >
          <Close />
        </IconButton>
        <DialogContent sx={{ display: 'grid', gap: 2 }}>
          <DialogContentText sx={{ overflowWrap: 'anywhere' }}>
            {t('auth.accountExistsEnterPassword', { email: pendingLink?.email ?? '' })}{' '}
            {t('auth.enterPasswordToLink')}
          </DialogContentText>
          <PasswordField
            name="linkPassword"
            label={t('auth.password')}
            autoComplete="current-password"
            autoFocus
            disabled={busy}
            value={password}
            onChange={({ target }) => setPassword(target.value)}
            onKeyDown={({ key }) => {
              // The button rests while there is nothing to send, and then Enter sends nothing either.
              if (key === 'Enter' && !password) setTrouble(`${t('auth.passwordRequired')}.`);
            }}
            {...(trouble && { error: { key: trouble as TextKey } })}
            visible={visible}
            onVisibleChange={setVisible}
          />
        </DialogContent>
        <DialogActions>
          <AppButton className="main-btn-secondary" disabled={busy} onClick={close}>
            {t('common.cancel')}
          </AppButton>
          <AppButton type="submit" className="main-btn-primary" disabled={busy || !password}>
            {t(busy ? 'auth.linking' : 'auth.linkAccount')}
          </AppButton>
        </DialogActions>
      </form>
    </Dialog>
  );
};
