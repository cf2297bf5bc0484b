import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { SignInLayout } from './SignInLayout.tsx';

/** The account waits for the click in its e-mail. */
export const AccountCreated = ({ email, onLeave }: { email: string; onLeave(): void }) => {
  const t = useTranslate();
  return (
    <SignInLayout heading={t('auth.accountCreatedTitle')}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5 }}>
        <CheckCircleOutlined color="success" />
        <Typography sx={{ overflowWrap: 'anywhere' }}>
          {t('auth.activationSentTo')} <strong>{email}</strong>
        </Typography>
      </Box>
      <Typography color="textSecondary">{t('auth.activationOpenNote')}</Typography>
      <Typography color="textSecondary">{t('auth.activationSpamNote')}</Typography>
      <AppButton className="main-btn-primary" onClick={onLeave}>
        {t('auth.backToLogin')}
      </AppButton>
    </SignInLayout>
  );
};
