import Box from '@mui/material/Box';
import { useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { z } from 'zod';
import { changePassword } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { asFailure } from '#renderer/foundation/requestPolicy.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { PasswordChecklist } from '#renderer/ui/form/PasswordChecklist.tsx';
import { PasswordField } from '#renderer/ui/form/PasswordField.tsx';
import { generateSignUpPassword, isStrongPassword } from '#renderer/ui/form/passwordRules.ts';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useKeptFocus } from '#renderer/ui/form/useKeptFocus.ts';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import type { TextIn } from '#shared/translationTable.ts';

const EMPTY = { currentPassword: '', newPassword: '', confirmPassword: '' };
type Field = keyof typeof EMPTY;

/** Its rules are told as the password is typed, and on sending beside the form. */
const passwords = z.object({
  currentPassword: z.string(),
  newPassword: z.string(),
  confirmPassword: z.string(),
});

const ChangePasswordWrapper = () => {
  const t = useTranslate();
  const navigate = useNavigate();
  const dispatch = useAppDispatch();
  const form = useRef<HTMLFormElement>(null);
  const { values, change, field: fieldOf, submit, busy } = useFields(passwords, EMPTY);
  const [visible, setVisible] = useState<Partial<Record<Field, boolean>>>({});
  const [touched, setTouched] = useState(false);
  useKeptFocus(form, 'currentPassword');
  const { newPassword, confirmPassword } = values;
  const isStrong = isStrongPassword(newPassword);
  const differs = confirmPassword !== '' && confirmPassword !== newPassword;

  const say = (text: string, type: 'success' | 'error') => dispatch(setSnackbarMessage(text, type));
  const backToSettings = () => void navigate('/profile?tab=account');
  const generate = () => {
    const password = generateSignUpPassword();
    change({ newPassword: password, confirmPassword: password });
    setVisible((before) => ({ ...before, newPassword: true, confirmPassword: true }));
    setTouched(true);
  };

  const save = async () => {
    if (!isStrong) return say(t('changePassword.passwordDoesNotMeetCriteria'), 'error');
    if (newPassword !== confirmPassword) return say(t('auth.passwordsMustMatch'), 'error');
    try {
      const reply = await dispatch(changePassword(values));
      const { otherSessionsRevoked } = (reply.data?.data ?? {}) as { otherSessionsRevoked?: unknown };
      const others = Number(otherSessionsRevoked) > 0;
      const text = others ? 'passwordChangedOthersSignedOut' : 'passwordSuccessfullyChanged';
      say(t(`changePassword.${text}`), 'success');
      backToSettings();
    } catch (error) {
      const { message } = (asFailure(error).response?.data ?? {}) as { message?: string };
      say(message || t('changePassword.passwordChangeFailedFallback'), 'error');
    }
  };

  const field = (name: Field, label: TextIn<'changePassword'>) => ({
    ...fieldOf(name),
    label: t(`changePassword.${label}`),
    required: true,
    visible: visible[name] === true,
    onVisibleChange: (on: boolean) => setVisible((before) => ({ ...before, [name]: on })),
    onChange: ({ target }: { target: { value: string } }) => {
      if (name === 'newPassword') setTouched(true);
      change({ [name]: target.value });
    },
  });

  return (
    <>
      <PageHeader title={t('profile.changeYourPassword')} lead={t('changePassword.title')} back={null} />
      <Box
        component="form"
        ref={form}
        noValidate
        onSubmit={submit(save)}
        sx={{ display: 'grid', gap: 2, maxWidth: 440 }}
      >
        <PasswordField
          {...field('currentPassword', 'currentPasswordLabel')}
          autoComplete="current-password"
        />
        <PasswordField
          {...field('newPassword', 'newPasswordLabel')}
          placeholder={t('changePassword.newPasswordPlaceholder')}
          autoComplete="new-password"
          onGenerate={generate}
        />
        {touched && !isStrong && <PasswordChecklist password={newPassword} />}
        <PasswordField
          {...field('confirmPassword', 'confirmNewPasswordLabel')}
          placeholder={t('changePassword.confirmNewPasswordPlaceholder')}
          autoComplete="new-password"
          {...(differs && { error: { key: 'auth.passwordsMustMatch' } })}
        />
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5, mt: 1 }}>
          <AppButton className="main-btn-secondary" onClick={backToSettings}>
            {t('changePassword.backToSettings')}
          </AppButton>
          <AppButton type="submit" className="main-btn-primary" busy={busy}>
            {t('changePassword.changePasswordButton')}
          </AppButton>
        </Box>
      </Box>
    </>
  );
};

export default ChangePasswordWrapper;
