import Autorenew from '@mui/icons-material/Autorenew';
import IconButton from '@mui/material/IconButton';
import { type FormEvent, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { PasswordChecklist } from '#renderer/ui/form/PasswordChecklist.tsx';
import { PasswordField } from '#renderer/ui/form/PasswordField.tsx';
import { generateSignUpPassword, isStrongPassword } from '#renderer/ui/form/passwordRules.ts';
import { useKeptFocus } from '#renderer/ui/form/useKeptFocus.ts';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { useAppDispatch } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import AppButton from '../../ui/AppButton.tsx';
import { AccountCreated } from './AccountCreated.tsx';
import { ConsentLine } from './ConsentLine.tsx';
import { suggestEmailFix } from './emailAddress.ts';
import { type SignUpForm, signUpErrors } from './formErrors.ts';
import { SignInLayout } from './SignInLayout.tsx';
import { signUp } from './signUp.ts';

const EMPTY: SignUpForm = { email: '', password: '', confirmPassword: '', fullName: '' };

export const CreateAccountWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const [values, setValues] = useState(EMPTY);
  const [tried, setTried] = useState(false);
  const [submitting, setSubmitting] = useState(false);
  const [createdEmail, setCreatedEmail] = useState('');
  const [visible, setVisible] = useState(false);
  const [confirmVisible, setConfirmVisible] = useState(false);
  const [emailFocused, setEmailFocused] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  useKeptFocus(form, 'email');

  const change = (changes: Partial<SignUpForm>) => setValues((held) => ({ ...held, ...changes }));
  const errors = signUpErrors(values);
  const shown = tried ? errors : {};
  const suggestion = emailFocused || shown.email ? null : suggestEmailFix(values.email);

  const goToLogin = (email: string) =>
    navigate('/auth/login', email ? { state: { prefillEmail: email } } : undefined);

  const submitSignUp = async (event: FormEvent) => {
    event.preventDefault();
    setTried(true);
    if (Object.keys(errors).length > 0) return;
    setSubmitting(true);
    const outcome = await dispatch(signUp(values, t, navigate));
    if (outcome === 'signedIn') return;
    setSubmitting(false);
    if (outcome === 'signIn') goToLogin(values.email.trim());
    if (outcome === 'activate') setCreatedEmail(values.email.trim());
  };

  const generate = () => {
    const password = generateSignUpPassword();
    change({ password, confirmPassword: password });
    setVisible(true);
    setConfirmVisible(true);
  };

  if (createdEmail) return <AccountCreated email={createdEmail} onLeave={() => goToLogin(createdEmail)} />;
  return (
    <SignInLayout heading={t('auth.createAccount')} lead={t('auth.useFormBelowToCreate')}>
      <form ref={form} noValidate onSubmit={submitSignUp}>
        <FormField
          name="email"
          type="email"
          label={t('auth.email')}
          autoComplete="email"
          value={values.email}
          onChange={({ target }) => change({ email: target.value })}
          onFocus={() => setEmailFocused(true)}
          onBlur={() => setEmailFocused(false)}
          error={shown.email}
          helperText={
            suggestion && (
              <>
                {t('auth.didYouMean')}{' '}
                <TextLink onClick={() => change({ email: suggestion })}>{suggestion}</TextLink>?
              </>
            )
          }
        />
        <PasswordField
          name="password"
          label={t('auth.password')}
          autoComplete="new-password"
          value={values.password}
          onChange={({ target }) => change({ password: target.value })}
          error={shown.password}
          visible={visible}
          onVisibleChange={setVisible}
          tools={
            <IconButton
              size="small"
              title={t('auth.generatePassword')}
              aria-label={t('auth.generatePassword')}
              onClick={generate}
            >
              <Autorenew fontSize="small" />
            </IconButton>
          }
        />
        {shown.password && !isStrongPassword(values.password) && (
          <PasswordChecklist password={values.password} />
        )}
        <PasswordField
          name="confirmPassword"
          label={t('auth.confirmPassword')}
          autoComplete="new-password"
          value={values.confirmPassword}
          onChange={({ target }) => change({ confirmPassword: target.value })}
          error={shown.confirmPassword}
          visible={confirmVisible}
          onVisibleChange={setConfirmVisible}
        />
        <FormField
          name="fullName"
          label={t('auth.fullName')}
          autoComplete="name"
          value={values.fullName}
          onChange={({ target }) => change({ fullName: target.value })}
          error={shown.fullName}
        />
        <ConsentLine />
        <AppButton type="submit" className="main-btn-primary" disabled={submitting}>
          {t('auth.createAccount')}
        </AppButton>
        <AppButton className="main-btn-secondary" onClick={() => goToLogin(values.email.trim())}>
          {t('auth.backToLogin')}
        </AppButton>
      </form>
    </SignInLayout>
  );
};
