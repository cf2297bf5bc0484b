// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import { createAuthService } from './authService.ts';

const account = {
  id: 7,
  email: 'ada@example.com',
  accessToken: 'a.b.c',
  refresh_token: 'r',
  roles: ['ROLE_USER', 'ROLE_ADMIN'],
  theme: 'light',
  enableNotifications: false,
  codeEditorSettings: { theme: 'monokai', language: 'sql', tabSize: 4 },
  company: { id: 3, name: 'Acme' },
  resourcesTutorial: true,
};

beforeEach(() => localStorage.clear());

test('a sign-in is there for the next start and for the other windows', () => {
  createAuthService().authenticate(account);
  expect(localStorage.getItem('hasSignedInBefore')).toBe('true');
  expect(localStorage.getItem('companyId')).toBe('3');
  expect(localStorage.getItem('company_id')).toBeNull();
  expect(localStorage.getItem('codeTabSize')).toBe('4');

  const otherWindow = createAuthService();
  otherWindow.init();
  expect(otherWindow.isAuthenticated()).toBe(true);
  expect(otherWindow.getUser()).toMatchObject({
    id: '7',
    email: 'ada@example.com',
    roles: 'ROLE_USER,ROLE_ADMIN',
    enableNotifications: false,
    ZQactive: 'true',
  });
});

test('whoever leaves their company belongs to none; a record that says nothing of it changes nothing', () => {
  const service = createAuthService();
  service.authenticate(account);
  service.refreshLocalStorage({ id: 7 });
  expect(localStorage.getItem('companyId')).toBe('3');
  service.refreshLocalStorage({ id: 7, companyId: null, company: null });
  expect(localStorage.getItem('companyId')).toBeNull();
});

test('half a session counts as signed out, and its switch is remembered', () => {
  localStorage.setItem('accessToken', 'a.b.c');
  localStorage.setItem('id', '7');
  localStorage.setItem('ZQactive', 'true');
  const service = createAuthService();
  service.init();
  expect(service.isAuthenticated()).toBe(false);
  expect(service.userIsAuthenticated()).toBeNull();
  expect(service.readAccountSwitches()).toEqual({ 7: true });
});

test('signing out keeps the theme and what belongs to no session', () => {
  const service = createAuthService();
  service.authenticate(account);
  service.signOut();
  const left = Object.keys(localStorage).sort();
  const kept = [
    'codeLanguage',
    'codeTabSize',
    'codeTheme',
    'hasSignedInBefore',
    'theme',
    'zqSwitchByAccount',
  ];
  expect(left).toEqual(kept);
  expect(service.getUser()).toEqual({});
});

test('an account gets its switch back once, and only when it was on', () => {
  const service = createAuthService();
  service.authenticate(account);
  service.signOut();
  expect(service.restoreAccountSwitch(8)).toBe(false);
  expect(service.restoreAccountSwitch(7)).toBe(true);
  expect(localStorage.getItem('ZQactive')).toBe('true');
  expect(service.restoreAccountSwitch(7)).toBe(false);

  localStorage.setItem('zqSwitchByAccount', '{"7":true}');
  expect(service.restoreAccountSwitch('7')).toBe(false);
  expect(service.readAccountSwitches()).toEqual({});
});

test('two windows that sign out one after the other remember the switch', () => {
  const [first, second] = [createAuthService(), createAuthService()];
  first.authenticate(account);
  second.init();
  first.reset();
  second.reset();
  expect(second.restoreAccountSwitch(7)).toBe(true);
});

test.each(['[1]', '5', 'null', '{broken'])('a switch memory of %s is overwritten', (stored) => {
  localStorage.setItem('zqSwitchByAccount', stored);
  const service = createAuthService();
  expect(service.readAccountSwitches()).toEqual({});
  service.authenticate(account);
  service.reset();
  expect(localStorage.getItem('zqSwitchByAccount')).toBe('{"7":true}');
});

test('texts read as switches', () => {
  const { stringToBoolean } = createAuthService();
  for (const off of ['NO', 'False', '0', '', null, undefined]) expect(stringToBoolean(off)).toBe(false);
  for (const on of ['yes', '1', 'off', 'true']) expect(stringToBoolean(on)).toBe(true);
});

test('an unknown stored theme is dropped', () => {
  const service = createAuthService();
  localStorage.setItem('theme', 'system');
  service.checkTheme();
  expect(localStorage.getItem('theme')).toBeNull();
  localStorage.setItem('theme', 'light');
  service.checkTheme();
  expect(localStorage.getItem('theme')).toBe('light');
});
