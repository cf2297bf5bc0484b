/** What is wrong with each field of the sign-in forms: its first broken rule, as a text's key with its values. */

import { firstBrokenOf, onlyBroken } from '#renderer/ui/form/fieldError.ts';
import { isStrongPassword, PASSWORD_MIN_LENGTH } from '#renderer/ui/form/passwordRules.ts';
import { appConfig } from '../../foundation/appConfig.ts';
import { isEmailAddress } from './emailAddress.ts';

const PASSWORD_MAX_LENGTH = 200;
const NAME_MIN_LENGTH = 3;
const NAME_MAX_LENGTH = 1000;

/** The texts of these forms stand under one name. */
const brokenAuth = firstBrokenOf('auth');

export const loginErrors = ({ email, password }: { email: string; password: string }) =>
  onlyBroken({
    email: brokenAuth([!email, 'emailRequired'], [!isEmailAddress(email), 'enterValidEmail']),
    password: brokenAuth([!password, 'passwordRequired']),
  });

export interface SignUpForm {
  email: string;
  password: string;
  confirmPassword: string;
  fullName: string;
}

export const signUpErrors = ({ email, password, confirmPassword, fullName }: SignUpForm) =>
  onlyBroken({
    email: brokenAuth([!email, 'emailRequired'], [!isEmailAddress(email), 'enterValidEmail']),
    password: brokenAuth(
      [!password, 'passwordRequired'],
      [password.length < PASSWORD_MIN_LENGTH, 'passwordMinLengthMsg', { min: PASSWORD_MIN_LENGTH }],
      [password.length > PASSWORD_MAX_LENGTH, 'passwordMaxLengthMsg', { max: PASSWORD_MAX_LENGTH }],
      [!isStrongPassword(password), 'passwordComplexityMsg'],
    ),
    confirmPassword: brokenAuth(
      [confirmPassword !== password, 'passwordsMustMatch'],
      [!confirmPassword, 'confirmPasswordRequired'],
    ),
    fullName: brokenAuth(
      [fullName.length < NAME_MIN_LENGTH, 'fullNameMinLengthMsg', { min: NAME_MIN_LENGTH }],
      [fullName.length > NAME_MAX_LENGTH, 'fullNameMaxLengthMsg', { max: NAME_MAX_LENGTH }],
    ),
  });

const RESET_ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/;

export const resetErrors = ({ email }: { email: string }) => {
  const max = appConfig.validation.emailMaxLength;
  return onlyBroken({
    email: brokenAuth(
      [email.length > max, 'emailMaxLength', { max }],
      [!RESET_ADDRESS.test(email), 'enterValidEmail'],
    ),
  });
};
