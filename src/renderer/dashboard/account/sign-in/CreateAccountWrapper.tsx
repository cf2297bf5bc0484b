import { useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { PasswordChecklist } from '#renderer/ui/form/PasswordChecklist.tsx';
import { PasswordField } from '#renderer/ui/form/PasswordField.tsx';
import { generateSignUpPassword, isStrongPassword } from '#renderer/ui/form/passwordRules.ts';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useKeptFocus } from '#renderer/ui/form/useKeptFocus.ts';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { AccountCreated } from './AccountCreated.tsx';
import { type SignUpForm, signUpForm } from './accountForms.ts';
import { ConsentLine } from './ConsentLine.tsx';
import { suggestEmailFix } from './emailAddress.ts';
import { SignInLayout } from './SignInLayout.tsx';
import { signUp } from './signUp.ts';

const EMPTY = { email: '', password: '', confirmPassword: '', fullName: '' };

export const CreateAccountWrapper = () => {
  const { t, questionMark } = useLocale();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { values, change, field, errors, submit, busy } = useFields(signUpForm, EMPTY);
  const [createdEmail, setCreatedEmail] = useState('');
  const [visible, setVisible] = useState(false);
  const [confirmVisible, setConfirmVisible] = useState(false);
  const [emailFocused, setEmailFocused] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  useKeptFocus(form, 'email');

  const suggestion = emailFocused || errors.email ? null : suggestEmailFix(values.email);

  const goToLogin = (email: string) =>
    navigate('/auth/login', email ? { state: { prefillEmail: email } } : undefined);

  const create = async (form: SignUpForm) => {
    const outcome = await dispatch(signUp(form, t, navigate));
    if (outcome === 'signIn') goToLogin(form.email.trim());
    if (outcome === 'activate') setCreatedEmail(form.email.trim());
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
      <form ref={form} noValidate onSubmit={submit(create)}>
        <FormField
          {...field('email')}
          type="email"
          label={t('auth.email')}
          autoComplete="email"
          onFocus={() => setEmailFocused(true)}
          onBlur={() => setEmailFocused(false)}
          helperText={
            suggestion && (
              <>
                {t('auth.didYouMean')}{' '}
                <TextLink onClick={() => change({ email: suggestion })}>{suggestion}</TextLink>
                {questionMark}
              </>
            )
          }
        />
        <PasswordField
          {...field('password')}
          label={t('auth.password')}
          autoComplete="new-password"
          visible={visible}
          onVisibleChange={setVisible}
          onGenerate={generate}
        />
        {errors.password && !isStrongPassword(values.password) && (
          <PasswordChecklist password={values.password} />
        )}
        <PasswordField
          {...field('confirmPassword')}
          label={t('auth.confirmPassword')}
          autoComplete="new-password"
          visible={confirmVisible}
          onVisibleChange={setConfirmVisible}
        />
        <FormField {...field('fullName')} label={t('auth.fullName')} autoComplete="name" />
        <ConsentLine />
        <AppButton type="submit" className="main-btn-primary" busy={busy}>
          {t('auth.createAccount')}
        </AppButton>
        <AppButton className="main-btn-secondary" onClick={() => goToLogin(values.email.trim())}>
          {t('auth.backToLogin')}
        </AppButton>
      </form>
    </SignInLayout>
  );
};
