import Box from '@mui/material/Box';
import Divider from '@mui/material/Divider';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { GoogleLogo } from './GoogleLogo.tsx';
import { storedGoogleKeys } from './googleKeys.ts';
import { LinkAccountDialog } from './LinkAccountDialog.tsx';
import type { GoogleSignIn } from './useGoogleSignIn.ts';

/** The second way in. `disabled` while the form of the first is on its way. */
export const GoogleSection = ({ google, disabled }: { google: GoogleSignIn; disabled: boolean }) => {
  const t = useTranslate();
  const { token, email } = storedGoogleKeys();
  const label = token && email ? t('auth.continueAs', { email }) : t('auth.signInWithGoogle');
  return (
    <Box sx={{ display: 'grid', gap: 2, justifyItems: 'center' }}>
      <Divider flexItem sx={{ width: '100%', color: 'text.secondary' }}>
        or
      </Divider>
      <AppButton
        className="main-btn-secondary"
        style={{ width: '100%', gap: 10 }}
        disabled={disabled || google.busy}
        onClick={() => void google.start()}
      >
        <GoogleLogo />
        <Box component="span" sx={{ overflow: 'hidden', textOverflow: 'ellipsis' }}>
          {google.busy ? t('auth.linking') : label}
        </Box>
      </AppButton>
      {token && !google.busy && (
        <TextLink onClick={() => void google.start({ forceNew: true })}>
          {t('auth.useDifferentAccount')}
        </TextLink>
      )}
      <LinkAccountDialog google={google} />
    </Box>
  );
};
