import { useNavigate } from 'react-router';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { SignInLayout } from './SignInLayout.tsx';
import { TriggerPicture } from './TriggerPicture.tsx';

/** The first screen on a computer where nobody has signed in yet. */
export const WelcomeScreen = () => {
  const t = useTranslate();
  const navigate = useNavigate();
  const [heading = '', lead] = t('auth.welcomeNewHere').split('\n');
  return (
    <SignInLayout heading={heading} lead={lead} welcome>
      <TriggerPicture />
      <AppButton className="main-btn-primary" onClick={() => navigate('/auth/create-account')}>
        {t('auth.createAccount')}
      </AppButton>
      <AppButton className="main-btn-secondary" onClick={() => navigate('/auth/login')}>
        {t('auth.welcomeHaveAccount')}
      </AppButton>
    </SignInLayout>
  );
};
