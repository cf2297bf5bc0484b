/** What is wrong with each field of the sign-in forms: its first broken rule, as a text's key with its values. */
import { appConfig } from '../../foundation/appConfig.ts';
import { isEmailAddress } from './emailAddress.ts';
import { isStrongPassword, PASSWORD_MIN_LENGTH } from './passwordRules.ts';

export interface FieldError {
  key: string;
  values?: { min?: number; max?: number };
}
type Errors<Field extends string> = Partial<Record<Field, FieldError>>;

const PASSWORD_MAX_LENGTH = 200;
const NAME_MIN_LENGTH = 3;
const NAME_MAX_LENGTH = 1000;

/** The rules in their order: what is broken, and its text. */
const firstBroken = (...rules: [boolean, string, FieldError['values']?][]): FieldError | undefined => {
  const broken = rules.find(([isBroken]) => isBroken);
  return broken && { key: `auth.${broken[1]}`, ...(broken[2] && { values: broken[2] }) };
};

/** Only the fields that have an error. */
const only = <Field extends string>(errors: Record<Field, FieldError | undefined>): Errors<Field> =>
  Object.fromEntries(Object.entries(errors).filter(([, error]) => error)) as Errors<Field>;

export const loginErrors = ({ email, password }: { email: string; password: string }) =>
  only({
    email: firstBroken([!email, 'emailRequired'], [!isEmailAddress(email), 'enterValidEmail']),
    password: firstBroken([!password, 'passwordRequired']),
  });

export interface SignUpForm {
  email: string;
  password: string;
  confirmPassword: string;
  fullName: string;
}

export const signUpErrors = ({ email, password, confirmPassword, fullName }: SignUpForm) =>
  only({
    email: firstBroken([!email, 'emailRequired'], [!isEmailAddress(email), 'enterValidEmail']),
    password: firstBroken(
      [!password, 'passwordRequired'],
      [password.length < PASSWORD_MIN_LENGTH, 'passwordMinLengthMsg', { min: PASSWORD_MIN_LENGTH }],
      [password.length > PASSWORD_MAX_LENGTH, 'passwordMaxLengthMsg', { max: PASSWORD_MAX_LENGTH }],
      [!isStrongPassword(password), 'passwordComplexityMsg'],
    ),
    confirmPassword: firstBroken(
      [confirmPassword !== password, 'passwordsMustMatch'],
      [!confirmPassword, 'confirmPasswordRequired'],
    ),
    fullName: firstBroken(
      [fullName.length < NAME_MIN_LENGTH, 'fullNameMinLengthMsg', { min: NAME_MIN_LENGTH }],
      [fullName.length > NAME_MAX_LENGTH, 'fullNameMaxLengthMsg', { max: NAME_MAX_LENGTH }],
    ),
  });

const RESET_ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/;

export const resetErrors = ({ email }: { email: string }) => {
  const max = appConfig.validation.emailMaxLength;
  return only({
    email: firstBroken(
      [email.length > max, 'emailMaxLength', { max }],
      [!RESET_ADDRESS.test(email), 'enterValidEmail'],
    ),
  });
};
