import { useState } from 'react';
import { z } from 'zod';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { PasswordField } from '#renderer/ui/form/PasswordField.tsx';
import { PASSWORD_MIN_LENGTH } from '#renderer/ui/form/passwordRules.ts';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { isEmailAddress } from '../../sign-in/emailAddress.ts';
import { adminCreateUser } from '../adminActions.ts';
import type { CreateUserData } from './openCreateUser.ts';

const MAX = 127;

const newUser = z
  .object({
    email: z.string().min(1, says('auth.emailRequired')).refine(isEmailAddress, says('auth.enterValidEmail')),
    password: z
      .string()
      .min(1, says('auth.passwordRequired'))
      .min(PASSWORD_MIN_LENGTH, says('auth.passwordMinLengthMsg'))
      .max(MAX, says('auth.passwordMaxLengthMsg')),
    confirmPassword: z
      .string()
      .min(1, says('auth.confirmPasswordRequired'))
      .min(PASSWORD_MIN_LENGTH, says('auth.confirmPasswordMinLengthMsg'))
      .max(MAX, says('auth.confirmPasswordMaxLengthMsg')),
    fullName: z.string(),
  })
  .refine(({ password, confirmPassword }) => password === confirmPassword, {
    path: ['confirmPassword'],
    error: says('auth.passwordsMustMatch'),
  });

const CreateUserModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { updateUsersTable } = useShared((state) => state.modalReducer.data) as unknown as CreateUserData;
  const [visible, setVisible] = useState(false);
  const { field, submit } = useFields(
    newUser,
    { email: '', password: '', confirmPassword: '', fullName: '' },
    'left',
  );
  const password = { visible, onVisibleChange: setVisible, autoComplete: 'new-password', required: true };
  return (
    <FormDialog
      title={t('adminDashboard.users.createUser')}
      closeLabel={t('adminDashboard.users.closeCreateUserModalAria')}
      cancelLabel={t('common.close')}
      submitLabel={t('adminDashboard.users.addUser')}
      firstField="email"
      onSubmit={submit(async (account) => {
        const reply = await dispatch(adminCreateUser(account));
        if (reply) updateUsersTable();
        return reply;
      })}
    >
      <FormField {...field('email')} type="email" label={t('adminDashboard.users.email')} required />
      <PasswordField {...field('password')} {...password} label={t('auth.password')} />
      <PasswordField {...field('confirmPassword')} {...password} label={t('auth.confirmPassword')} />
      <FormField {...field('fullName')} label={t('adminDashboard.users.fullName')} />
    </FormDialog>
  );
};

export default CreateUserModalWrapper;
