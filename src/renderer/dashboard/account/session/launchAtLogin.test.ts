// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { applyStartupFlagFromAccount } from './launchAtLogin.ts';

test.each([
  // The account's wish, the note, and then: the note, and what the main process is told.
  [true, null, 'true', []],
  [true, 'false', 'true', [true]],
  [false, 'false', 'false', []],
  [undefined, 'true', 'true', []],
  [true, 'yes', 'true', []],
])('an account that says %s, with %s told before', (wish, note, after, told) => {
  localStorage.clear();
  if (note) localStorage.setItem('startupFlagApplied', note);
  const ask = vi.fn().mockRejectedValue(new Error('gone'));
  expect(applyStartupFlagFromAccount({ appStartupOnLaunch: wish }, ask)).toBe(told.length > 0);
  expect(ask.mock.calls.map(([, value]) => value)).toEqual(told);
  expect(localStorage.getItem('startupFlagApplied')).toBe(after);
});

test('a request that can not be sent is tried again at the next start', () => {
  localStorage.setItem('startupFlagApplied', 'false');
  const ask = vi.fn(() => {
    throw new Error('no bridge');
  });
  expect(applyStartupFlagFromAccount({ appStartupOnLaunch: true }, ask)).toBe(false);
  expect(localStorage.getItem('startupFlagApplied')).toBe('false');
});
