import { expect, test } from 'vitest';
import { generateSignUpPassword, isStrongPassword, passwordChecks } from './passwordRules.ts';

test('every password that the program makes up passes its own form', () => {
  for (let count = 0; count < 500; count += 1) {
    const password = generateSignUpPassword();
    expect(password).toMatch(/^(?:[A-Za-z0-9]{4}-){2}[A-Za-z0-9]{4}[!@#$%^&*]$/);
    expect(isStrongPassword(password)).toBe(true);
  }
  expect(passwordChecks('ä')).toMatchObject({ hasLower: false, hasSpecial: true });
});
