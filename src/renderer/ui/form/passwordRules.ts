/** What a new password must hold, and how the program makes one up. */
import { z } from 'zod';
import { says } from './fieldError.ts';

export const PASSWORD_MIN_LENGTH = 8;

interface PasswordChecks {
  hasLower: boolean;
  hasUpper: boolean;
  hasNumber: boolean;
  hasSpecial: boolean;
  hasMinLength: boolean;
}

export const passwordChecks = (password: string): PasswordChecks => ({
  hasLower: /[a-z]/.test(password),
  hasUpper: /[A-Z]/.test(password),
  hasNumber: /[0-9]/.test(password),
  hasSpecial: /[^A-Za-z0-9]/.test(password),
  hasMinLength: password.length >= PASSWORD_MIN_LENGTH,
});

export const isStrongPassword = (password: string): boolean =>
  Object.values(passwordChecks(password)).every(Boolean);

/** What the service asks of every new password, as its field tells it. */
export const newPassword = (maxLength: number) =>
  z
    .string()
    .min(1, says('auth.passwordRequired'))
    .min(PASSWORD_MIN_LENGTH, says('auth.passwordMinLengthMsg'))
    .max(maxLength, says('auth.passwordMaxLengthMsg'))
    .refine(isStrongPassword, says('auth.passwordComplexityMsg'));

const LETTERS_AND_DIGITS = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789';
const SYMBOLS = '!@#$%^&*';
const GROUPS = 3;
const GROUP_LENGTH = 4;
const MAX_DRAWS = 50;

/** Numbers beyond the last whole multiple are drawn again: else the first characters came up more often. */
const drawFrom = (characters: string): string => {
  const limit = 256 - (256 % characters.length);
  for (;;) {
    const [number = 0] = crypto.getRandomValues(new Uint8Array(1));
    if (number < limit) return characters[number % characters.length]!;
  }
};

const draw = (): string => {
  const group = () => Array.from({ length: GROUP_LENGTH }, () => drawFrom(LETTERS_AND_DIGITS)).join('');
  return Array.from({ length: GROUPS }, group).join('-') + drawFrom(SYMBOLS);
};

/** A draw may lack a digit or a letter of one kind; such a password would fail its own form. */
export const generateSignUpPassword = (): string => {
  let password = draw();
  for (let count = 1; count < MAX_DRAWS && !isStrongPassword(password); count += 1) password = draw();
  return password;
};
