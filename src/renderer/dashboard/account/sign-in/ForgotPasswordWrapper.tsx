import { useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { forgotPassword } from '#renderer/foundation/actions/authActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useKeptFocus } from '#renderer/ui/form/useKeptFocus.ts';
import { errorMessage } from '#shared/plainError.ts';
import { resetForm } from './accountForms.ts';
import { SignInLayout } from './SignInLayout.tsx';

export const ForgotPasswordWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { field, submit, busy } = useFields(resetForm, { email: '' }, 'left');
  const [isSent, setIsSent] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  useKeptFocus(form, 'email');

  const ask = async (form: { email: string }) => {
    try {
      await dispatch(forgotPassword(form));
      setIsSent(true);
    } catch (failure) {
      console.error(`[forgotPassword] ${errorMessage(failure)}`);
    }
  };

  const back = (
    <AppButton className="main-btn-secondary" onClick={() => navigate('/auth/login')}>
      {t('auth.backToLogin')}
    </AppButton>
  );
  if (isSent) {
    return (
      <SignInLayout heading={t('auth.instructionsEmailed')} lead={t('auth.checkEmailFollowLink')}>
        {back}
      </SignInLayout>
    );
  }
  return (
    <SignInLayout heading={t('auth.forgotPassword')} lead={t('auth.pleaseFillFormToReset')}>
      <form ref={form} noValidate onSubmit={submit(ask)}>
        <FormField {...field('email')} type="email" label={t('auth.email')} autoComplete="email" />
        <AppButton type="submit" className="main-btn-primary" busy={busy}>
          {t('auth.resetPassword')}
        </AppButton>
        {back}
      </form>
    </SignInLayout>
  );
};
