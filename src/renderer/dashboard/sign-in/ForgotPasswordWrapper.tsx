import { type FormEvent, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { useKeptFocus } from '#renderer/ui/form/useKeptFocus.ts';
import { errorMessage } from '#shared/plainError.ts';
import { forgotPassword } from '../../foundation/actions/authActions.ts';
import { useAppDispatch } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import AppButton from '../../ui/AppButton.tsx';
import { resetErrors } from './formErrors.ts';
import { SignInLayout } from './SignInLayout.tsx';

export const ForgotPasswordWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const [email, setEmail] = useState('');
  const [touched, setTouched] = useState(false);
  const [progress, setProgress] = useState<'idle' | 'busy' | 'sent'>('idle');
  const form = useRef<HTMLFormElement>(null);
  useKeptFocus(form, 'email');

  const error = resetErrors({ email }).email;

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    setTouched(true);
    if (error) return;
    setProgress('busy');
    try {
      await dispatch(forgotPassword({ email }));
      setProgress('sent');
    } catch (failure) {
      setProgress('idle');
      console.error(`[forgotPassword] ${errorMessage(failure)}`);
    }
  };

  const back = (
    <AppButton className="main-btn-secondary" onClick={() => navigate('/auth/login')}>
      {t('auth.backToLogin')}
    </AppButton>
  );
  if (progress === 'sent') {
    return (
      <SignInLayout heading={t('auth.instructionsEmailed')} lead={t('auth.checkEmailFollowLink')}>
        {back}
      </SignInLayout>
    );
  }
  return (
    <SignInLayout heading={t('auth.forgotPassword')} lead={t('auth.pleaseFillFormToReset')}>
      <form ref={form} noValidate onSubmit={submit}>
        <FormField
          name="email"
          type="email"
          label={t('auth.email')}
          autoComplete="email"
          value={email}
          onChange={({ target }) => setEmail(target.value)}
          onBlur={() => setTouched(true)}
          error={touched ? error : undefined}
        />
        <AppButton type="submit" className="main-btn-primary" disabled={progress === 'busy'}>
          {t('auth.resetPassword')}
        </AppButton>
        {back}
      </form>
    </SignInLayout>
  );
};
