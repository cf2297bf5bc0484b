import Box from '@mui/material/Box';
import { useState } from 'react';
import { z } from 'zod';
import { isEmailAddress } from '#renderer/dashboard/account/sign-in/emailAddress.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { PasswordChecklist } from '#renderer/ui/form/PasswordChecklist.tsx';
import { PasswordField } from '#renderer/ui/form/PasswordField.tsx';
import { generateSignUpPassword, isStrongPassword, newPassword } from '#renderer/ui/form/passwordRules.ts';
import { useFields } from '#renderer/ui/form/useFields.ts';

const PASSWORD_MAX = 127;
const NAME_MIN = 2;
const NAME_MAX = 1000;

const rules = (nameIsRequired: boolean) =>
  z
    .object({
      email: z
        .string()
        .min(1, says('auth.emailRequired'))
        .refine(isEmailAddress, says('auth.enterValidEmail')),
      password: newPassword(PASSWORD_MAX),
      confirmPassword: z.string().min(1, says('auth.confirmPasswordRequired')),
      fullName: nameIsRequired
        ? z
            .string()
            .min(1, says('auth.fullNameRequired'))
            .min(NAME_MIN, says('auth.fullNameMinLengthMsg'))
            .max(NAME_MAX, says('auth.fullNameMaxLengthMsg'))
        : z.string(),
    })
    .refine(({ password, confirmPassword }) => password === confirmPassword, {
      path: ['confirmPassword'],
      error: says('auth.passwordsMustMatch'),
    });

const withName = rules(true);
const withoutName = rules(false);
export type NewUser = z.infer<typeof withName>;

interface Props {
  title: string;
  submitLabel: string;
  nameIsRequired?: boolean;
  /** Answers nothing when it failed: the form stays, with what was typed. */
  create(user: NewUser): Promise<unknown>;
}

/** An account that somebody makes for another person, who gets the password from them. */
export const NewUserForm = ({ title, submitLabel, nameIsRequired = false, create }: Props) => {
  const t = useTranslate();
  const [visible, setVisible] = useState(false);
  const [confirmVisible, setConfirmVisible] = useState(false);
  const [left, setLeft] = useState(false);
  const { values, field, change, submit, isDirty } = useFields(
    nameIsRequired ? withName : withoutName,
    { email: '', password: '', confirmPassword: '', fullName: '' },
    'left',
  );
  const generate = () => {
    const password = generateSignUpPassword();
    change({ password, confirmPassword: password });
    setVisible(true);
    setConfirmVisible(true);
  };
  const password = field('password');
  return (
    <FormDialog
      title={title}
      closeLabel={t('adminDashboard.users.closeCreateUserModalAria')}
      cancelLabel={t('common.close')}
      submitLabel={submitLabel}
      firstField="email"
      isDirty={isDirty}
      onSubmit={submit(create)}
    >
      <FormField
        {...field('email')}
        type="email"
        label={t('company.columnEmail')}
        required
        autoComplete="off"
      />
      <PasswordField
        {...password}
        onBlur={() => {
          setLeft(true);
          password.onBlur?.();
        }}
        label={t('auth.password')}
        required
        autoComplete="new-password"
        visible={visible}
        onVisibleChange={setVisible}
        onGenerate={generate}
      />
      {left && values.password && !isStrongPassword(values.password) && (
        <Box sx={{ mb: 2 }}>
          <PasswordChecklist password={values.password} />
        </Box>
      )}
      <PasswordField
        {...field('confirmPassword')}
        label={t('company.confirmPassword')}
        required
        autoComplete="new-password"
        visible={confirmVisible}
        onVisibleChange={setConfirmVisible}
      />
      <FormField {...field('fullName')} label={t('company.columnFullName')} autoComplete="off" />
    </FormDialog>
  );
};
