/** What each field of the sign-in forms must be. */
import { z } from 'zod';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { says } from '#renderer/ui/form/fieldError.ts';
import { newPassword } from '#renderer/ui/form/passwordRules.ts';
import { isEmailAddress } from './emailAddress.ts';

const PASSWORD_MAX_LENGTH = 200;
const NAME_MIN_LENGTH = 2;
const NAME_MAX_LENGTH = 1000;

const email = z
  .string()
  .min(1, says('auth.emailRequired'))
  .refine(isEmailAddress, says('auth.enterValidEmail'));
const password = z.string().min(1, says('auth.passwordRequired'));

export const loginForm = z.object({ email, password });

export const signUpForm = z
  .object({
    email,
    password: newPassword(PASSWORD_MAX_LENGTH),
    confirmPassword: z.string(),
    fullName: z
      .string()
      .min(NAME_MIN_LENGTH, says('auth.fullNameMinLengthMsg'))
      .max(NAME_MAX_LENGTH, says('auth.fullNameMaxLengthMsg')),
  })
  .refine((form) => form.confirmPassword === form.password, {
    path: ['confirmPassword'],
    error: says('auth.passwordsMustMatch'),
  })
  .refine((form) => form.confirmPassword, {
    path: ['confirmPassword'],
    error: says('auth.confirmPasswordRequired'),
  });
export type SignUpForm = z.infer<typeof signUpForm>;

const RESET_ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/;

export const resetForm = z.object({
  email: z
    .string()
    .max(appConfig.validation.emailMaxLength, says('auth.emailMaxLength'))
    .regex(RESET_ADDRESS, says('auth.enterValidEmail')),
});
