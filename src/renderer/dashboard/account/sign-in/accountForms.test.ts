import { expect, test } from 'vitest';
import { brokenFields } from '#renderer/ui/form/fieldError.ts';
import { loginForm, resetForm, signUpForm } from './accountForms.ts';

const good = {
  email: 'ada@example.org',
  password: 'Correct-horse-7',
  confirmPassword: 'Correct-horse-7',
  fullName: 'Ada',
};

test.each([
  [{}, {}],
  [{ email: ' ada@example.org ' }, {}],
  [{ email: '' }, { email: 'emailRequired' }],
  [{ email: 'ada@' }, { email: 'enterValidEmail' }],
  [{ password: 'Aa1-', confirmPassword: 'Aa1-' }, { password: 'passwordMinLengthMsg' }],
  [{ password: 'password', confirmPassword: 'password' }, { password: 'passwordComplexityMsg' }],
  [
    { password: `Aa1-${'x'.repeat(197)}`, confirmPassword: `Aa1-${'x'.repeat(197)}` },
    { password: 'passwordMaxLengthMsg' },
  ],
  [{ confirmPassword: '' }, { confirmPassword: 'passwordsMustMatch' }],
  [
    { password: '', confirmPassword: '' },
    { password: 'passwordRequired', confirmPassword: 'confirmPasswordRequired' },
  ],
  [{ fullName: '' }, { fullName: 'fullNameMinLengthMsg' }],
  [{ fullName: 'x'.repeat(1001) }, { fullName: 'fullNameMaxLengthMsg' }],
])('a new account with %j has the errors %j', (changes, errors) => {
  const found = Object.entries(brokenFields(signUpForm, { ...good, ...changes }));
  expect(Object.fromEntries(found.map(([field, { key }]) => [field, key.replace('auth.', '')]))).toEqual(
    errors,
  );
});

test('a sign-in needs an address and any password', () => {
  expect(brokenFields(loginForm, { email: 'ada@localhost', password: 'x' })).toEqual({});
  expect(Object.keys(brokenFields(loginForm, { email: 'ada', password: '' }))).toEqual(['email', 'password']);
});

test.each([
  ['', 'auth.enterValidEmail'],
  ['ada@example', 'auth.enterValidEmail'],
  ['ada @example.org', 'auth.enterValidEmail'],
  ['ada@mail.example.co.uk', undefined],
  [`${'a'.repeat(309)}@example.org`, 'auth.emailMaxLength'],
])('a reset for %j answers %s', (email, key) => {
  expect(brokenFields(resetForm, { email }).email?.key).toBe(key);
});
