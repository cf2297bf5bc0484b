// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import type { ComponentType } from 'react';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import {
  type FakeAnswer,
  type FakeRequest,
  installFakeServer,
} from '#renderer/foundation/testing/fakeServer.ts';
import CodeEditorSettingsModal from './CodeEditorSettingsModal.tsx';
import { ConnectedDevices } from './ConnectedDevices.tsx';
import { mayDelete } from './churnReasons.ts';
import DeleteUserModalWrapper from './DeleteUserModalWrapper.tsx';
import { dateText, systemOf } from './deviceSessions.ts';
import { GeneralSettings } from './GeneralSettings.tsx';

const account = { id: 7, email: 'ada@example.org', theme: 'dark', playSound: true };
let answer: (request: FakeRequest) => FakeAnswer | Promise<FakeAnswer>;
let server: ReturnType<typeof installFakeServer>;
let bridge: ReturnType<typeof installFakeBridge>;

beforeEach(() => {
  localStorage.clear();
  bridge = installFakeBridge({ getSystemTheme: 'light', readSuggestSavings: { accepts: 0, chars: 0 } });
  server = installFakeServer((request) => answer(request));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const open = (Screen: ComponentType, user: object = account) => {
  const store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: user } });
  render(
    <Provider store={store}>
      <MemoryRouter>
        <Screen />
      </MemoryRouter>
    </Provider>,
  );
  return store;
};

test('"System" keeps its name in the account and shows what the system has now', async () => {
  let stored: object = account;
  answer = ({ method, body }) => {
    if (method === 'PATCH') stored = { ...stored, ...(body as object) };
    return { body: { data: stored } };
  };
  const store = open(GeneralSettings);
  fireEvent.click(screen.getByRole('radio', { name: /^system theme/ }));
  await screen.findByRole('radio', { name: /^system theme/, checked: true });
  expect(stored).toMatchObject({ theme: 'system' });
  expect(store.getState().settings.activeTheme).toBe('light');
  expect(bridge.payloadsOf('forwardThemeChange')).toEqual(['light']);
});

test('a switch moves at once, and back when the service refuses', async () => {
  const refusal = Promise.withResolvers<FakeAnswer>();
  answer = () => refusal.promise;
  open(GeneralSettings);
  const sound = () => screen.getByRole('switch', { name: /Play a sound/ });
  fireEvent.click(sound());
  expect(sound()).toHaveProperty('checked', false);
  refusal.resolve({ status: 500 });
  await waitFor(() => expect(sound()).toHaveProperty('checked', true));
});

test('a language is handed to every window', () => {
  answer = () => ({ body: { data: account } });
  open(GeneralSettings);
  fireEvent.mouseDown(screen.getByRole('combobox', { name: /Language/ }));
  fireEvent.click(screen.getByRole('option', { name: /Deutsch/ }));
  expect(bridge.payloadsOf('broadcastLocaleChange')).toEqual(['de']);
});

test('the code editor is saved once everything is chosen, and a refusal keeps the choice', async () => {
  let status = 500;
  answer = ({ method }) =>
    method === 'PATCH' ? { status, body: { data: account } } : { body: { data: account } };
  const store = open(CodeEditorSettingsModal);
  const save = () => fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  const fields = () => screen.getAllByRole('combobox');
  save();
  await waitFor(() =>
    expect(fields().map((field) => field.getAttribute('aria-invalid'))).toEqual(['true', 'true', 'true']),
  );
  expect(server.requests).toEqual([]);
  for (const [at, option] of ['C#', 'Github', '8'].entries()) {
    fireEvent.mouseDown(fields()[at]!);
    fireEvent.click(screen.getByRole('option', { name: option }));
  }
  save();
  await waitFor(() => expect(store.getState().snackbarReducer.message).toMatch(/^Couldn’t save/));
  status = 200;
  save();
  await waitFor(() => expect(store.getState().snackbarReducer.message).toMatch(/changed successfully/));
  expect(server.requests[1]?.body).toEqual({
    codeEditorSettings: { language: 'csharp', theme: 'github', tabSize: 8 },
  });
});

const sessions = [
  { id: 1, platform: 'linux', deviceName: 'Laptop', appVersion: '1.0', lastUsedAt: 'nonsense' },
  { id: 2, platform: 'win32' },
  { id: 3, platform: 'ios', surface: 'mobile' },
];

test('other devices can be signed out, this one not; a refusal is said', async () => {
  let revoked = false;
  answer = ({ method }) => ({
    body: { data: method === 'GET' ? { current: 1, sessions } : { revoked } },
  });
  const store = open(ConnectedDevices);
  await screen.findByText('Laptop');
  expect(screen.getByText('Linux · Version 1.0')).toBeTruthy();
  expect(screen.getAllByRole('button', { name: /^Sign out: / })).toHaveLength(2);
  const signOut = async () => {
    fireEvent.click(await screen.findByRole('button', { name: 'Sign out: Unknown device' }));
    fireEvent.click(await screen.findByRole('button', { name: 'Yes' }));
  };
  await signOut();
  await waitFor(() => expect(store.getState().snackbarReducer.message).toMatch(/^Could not sign out/));
  revoked = true;
  await signOut();
  await waitFor(() =>
    expect(store.getState().snackbarReducer.message).toBe('Unknown device was signed out.'),
  );
  expect(server.paths()).toContain('DELETE /secured/sessions/2');
});

test('a server without the list shows no card', async () => {
  answer = () => ({ status: 404 });
  open(ConnectedDevices);
  await waitFor(() => expect(screen.queryByText('Connected devices')).toBeNull());
});

it.each([
  ['personal', '', true],
  ['other', '  ', false],
  ['found_alternative', 'pen and paper', true],
  ['', 'x', false],
  ['constructor', 'x', false],
])('the reason %j with the details %j is enough: %s', (reason, details, enough) => {
  expect(mayDelete(reason, details)).toBe(enough);
});

test('a deleted account leaves nothing on the computer', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  for (const key of ['accessToken', 'google_refresh_token']) localStorage.setItem(key, 'x');
  answer = () => ({ body: { data: {} } });
  open(DeleteUserModalWrapper, { ...account, googleId: 'g' });
  expect(screen.queryByLabelText(/Current password/)).toBeNull();
  fireEvent.change(screen.getByLabelText(/Confirm email/), { target: { value: account.email } });
  fireEvent.click(screen.getByLabelText('Other'));
  fireEvent.change(screen.getByLabelText(/Please tell us more/), { target: { value: ' too many pens ' } });
  fireEvent.click(screen.getByRole('button', { name: /aware/ }));
  await vi.waitFor(() => expect(reload).toHaveBeenCalled(), { timeout: 4000 });
  expect(server.requests[0]?.body).toMatchObject({ reason_code: 'other', reason_text: 'too many pens' });
  expect(server.requests[0]?.body).not.toHaveProperty('password');
  expect(bridge.names()).toEqual(expect.arrayContaining(['applyWatchToggle', 'clearResourceCache']));
  expect([localStorage.getItem('accessToken'), localStorage.getItem('google_refresh_token')]).toEqual([
    null,
    null,
  ]);
});

it('reads systems and dates as far as they can be read', () => {
  expect(['win32', 'darwin', 'Linux', 'ios', undefined].map(systemOf)).toEqual([
    'Windows',
    'macOS',
    'Linux',
    null,
    null,
  ]);
  expect(dateText('never', 'en')).toBe('');
  expect(dateText('2026-12-23T10:00:00Z', 'no such language')).toMatch(/2026/);
});
