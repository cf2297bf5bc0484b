// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '../authService.ts';
import { serverNow } from '../serverClock.ts';
import { installFakeBridge } from '../testing/fakeBridge.ts';
import { type FakeAnswer, type FakeRequest, installFakeServer } from '../testing/fakeServer.ts';
import { appActions } from './appActions.ts';
import {
  getUser,
  login,
  refreshUserTokens,
  resendOwnActivationEmail,
  updateUserProperty,
} from './authActions.ts';
import { adminAddErrorMessage } from './errorReport.ts';
import { toggleGlobalModal } from './modalActions.ts';
import { settingsActions } from './settingsActions.ts';

let answer: (request: FakeRequest) => FakeAnswer;
let server: ReturnType<typeof installFakeServer>;
let store: ReturnType<typeof configureStore>;

beforeEach(() => {
  localStorage.clear();
  installFakeBridge({ getSystemTheme: 'light' });
  answer = () => ({});
  server = installFakeServer((request) => answer(request));
  store = configureStore();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

const user = { id: 7, email: 'a@b.c', theme: 'system', roles: ['ROLE_USER'] };

test("a sign-in is stored, speaks the account's language and shows the system's theme", async () => {
  const signedIn = { user: { ...user, language: 'fr' }, accessToken: 'token', refresh_token: 'r' };
  answer = () => ({ body: { data: signedIn } });
  await store.dispatch(login({ email: 'a@b.c', password: 'secret', rememberMe: false }));
  const { usersReducer, settings } = store.getState();
  expect(usersReducer.user).toMatchObject({ id: 7, theme: 'system', isSystemTheme: true });
  expect(settings).toMatchObject({ activeTheme: 'light', activeLocale: 'fr' });
  expect(localStorage.getItem('theme')).toBe('system');
  expect(authService.userIsAuthenticated()).toBe('token');
  expect(authService.isAuthenticated()).toBe(true);
  expect(JSON.stringify(store.getState())).not.toContain('secret');
});

test("the account sets theme, language and the server's clock", async () => {
  const serverTime = Date.now() + 3_600_000;
  answer = () => ({ body: { data: { ...user, serverTime, language: 'fr' } } });
  await store.dispatch(getUser(7));
  expect(store.getState().usersReducer).toMatchObject({
    userLoader: false,
    user: { theme: 'light', isSystemTheme: true },
  });
  expect(store.getState().settings).toMatchObject({ activeTheme: 'light', activeLocale: 'fr' });
  expect(serverNow()).toBeGreaterThanOrEqual(serverTime);

  answer = () => ({ body: { data: user } });
  await store.dispatch(getUser(7));
  expect(localStorage.getItem('locale')).toBe('fr');

  answer = () => ({ status: 503 });
  await expect(store.dispatch(getUser(7))).rejects.toThrow('503');
  expect(store.getState().usersReducer).toMatchObject({ userLoader: false, user: { id: 7 } });
});

test("the system's theme is followed by whoever has chosen it", async () => {
  answer = () => ({ body: { data: user } });
  await store.dispatch(getUser(7));
  await store.dispatch(settingsActions.followSystemTheme('dark'));
  expect(store.getState().settings.activeTheme).toBe('dark');
  answer = () => ({ body: { data: { ...user, theme: 'light' } } });
  await store.dispatch(getUser(7));
  await store.dispatch(settingsActions.followSystemTheme('dark'));
  expect(store.getState().settings.activeTheme).toBe('light');
});

test('an account read while it is being changed keeps the change', async () => {
  const stored: { id: number; telemetryConsent?: string } = { id: 7 };
  let saving: Promise<unknown> | undefined;
  answer = ({ method }) => {
    const before = { ...stored };
    if (method === 'PATCH') stored.telemetryConsent = 'denied';
    else saving ??= store.dispatch(updateUserProperty(7, { telemetryConsent: 'denied' }));
    return { body: { data: method === 'PATCH' ? stored : before } };
  };
  await store.dispatch(getUser(7));
  await saving;
  expect(store.getState().usersReducer.user).toMatchObject({ telemetryConsent: 'denied' });
});

test('what was answered while the server was away holds at the next start, and is sent then', async () => {
  answer = () => 'ERR_NETWORK';
  await store.dispatch(updateUserProperty(7, { resourcesTutorial: true, fullName: 'Ada' }));
  const stored: { id: number; resourcesTutorial?: boolean } = { id: 7 };
  answer = ({ method, body }) => {
    if (method === 'PATCH') Object.assign(stored, body);
    return { body: { data: { ...stored } } };
  };
  store = configureStore();
  await store.dispatch(getUser(7));
  expect(store.getState().usersReducer.user?.resourcesTutorial).toBe(true);
  await vi.waitFor(() => expect(stored).toEqual({ id: 7, resourcesTutorial: true }));
  await vi.waitFor(() => expect(localStorage.getItem('unsentAnswers:7')).toBeNull());

  // The server has refused it: nothing is left to be sent.
  answer = () => ({ status: 400 });
  await store.dispatch(updateUserProperty(7, { tutorialDone: true }));
  expect(localStorage.getItem('unsentAnswers:7')).toBeNull();
});

test('a language chosen while the account is being read stays', async () => {
  let language = 'en';
  let choosing: Promise<unknown> | undefined;
  answer = ({ method, body }) => {
    const before = { ...user, language };
    if (method === 'PATCH') language = (body as { language: string }).language;
    else choosing ??= store.dispatch(settingsActions.setLocaleAndSave('fr'));
    return { body: { data: before } };
  };
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: user } });
  await store.dispatch(getUser(7));
  await choosing;
  expect(store.getState().settings.activeLocale).toBe('fr');
});

test('a refresh is answered, refused, or to be tried later', async () => {
  answer = () => ({ body: { data: { accessToken: 'new', refresh_token: 'r' } } });
  const reply = await store.dispatch(refreshUserTokens('renew'));
  expect(server.requests[0]?.body).toEqual({ refreshToken: 'renew' });
  expect(reply?.data.data).toEqual({ accessToken: 'new', refresh_token: 'r' });

  answer = () => ({ status: 401, body: { code: 'AUTH_INVALID_TOKEN' } });
  expect(await store.dispatch(refreshUserTokens('renew'))).toBeUndefined();
  // The last one is a gateway's: the server gives a code.
  for (const trouble of ['ERR_NETWORK', { status: 503 }, { status: 429 }, { status: 403 }]) {
    answer = () => trouble;
    await expect(store.dispatch(refreshUserTokens('renew'))).rejects.toMatchObject({
      refreshTransient: true,
    });
  }
  expect(store.getState().usersReducer.refreshTokenLoader).toBe(false);
});

test('a failed save answers nothing and frees the form; the caller keeps its text', async () => {
  answer = () => ({ status: 503 });
  const saving = store.dispatch(updateUserProperty(7, { fullName: 'Ada' }));
  expect(store.getState().usersReducer.userPropertyLoader).toBe(true);
  expect(await saving).toBeUndefined();
  expect(store.getState().usersReducer.userPropertyLoader).toBe(false);
});

test('hotkey choices stay when a new load fails', async () => {
  answer = () => ({ body: { data: [{ id: 1 }] } });
  await store.dispatch(appActions.getTriggers({ type: 'hotkey', pageSize: '-1' }));
  answer = () => 'ERR_NETWORK';
  expect(await store.dispatch(appActions.getTriggers({ type: 'hotkey' }))).toBeUndefined();
  expect(store.getState().generalReducer).toMatchObject({ triggers: [{ id: 1 }], triggersLoader: false });
});

test('the activation mail falls back to the public call only when it knows for whom', async () => {
  answer = ({ path }) => (path.includes('/secured/') ? { status: 404 } : { body: { data: { sent: true } } });
  await expect(store.dispatch(resendOwnActivationEmail())).rejects.toThrow('404');
  await store.dispatch(resendOwnActivationEmail(7));
  expect(server.requests.at(-1)).toMatchObject({ path: '/users/resend-activate-account', body: { id: 7 } });
});

test('a new language holds at once, and for the account when there is one', async () => {
  await store.dispatch(settingsActions.setLocaleAndSave('fr'));
  expect(server.requests).toHaveLength(0);
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  answer = () => 'ERR_NETWORK';
  await store.dispatch(settingsActions.setLocaleAndSave('de'));
  expect(server.requests).toMatchObject([
    { method: 'PATCH', path: '/secured/users/7', body: { language: 'de' } },
  ]);
  expect(store.getState().settings.activeLocale).toBe('de');

  // The server, back again, knows the old one.
  let language = 'fr';
  answer = ({ method, body }) => {
    if (method === 'PATCH') language = (body as { language: string }).language;
    return { body: { data: { id: 7, language } } };
  };
  await store.dispatch(getUser(7));
  expect(store.getState().settings.activeLocale).toBe('de');
  await vi.waitFor(() => expect(language).toBe('de'));
  await vi.waitFor(() => expect(localStorage.getItem('unsentAnswers:7')).toBeNull());
});

const Dialog = () => null;

test('closing a dialog clears what it was given, unless the closing brings data', async () => {
  await store.dispatch(toggleGlobalModal({ opened: true, component: Dialog, data: { id: 1 } }));
  expect(store.getState().modalReducer).toMatchObject({ opened: true, component: Dialog, data: { id: 1 } });
  await store.dispatch(toggleGlobalModal({ opened: false, data: { id: 2 } }));
  expect(store.getState().modalReducer).toMatchObject({
    opened: false,
    component: undefined,
    data: { id: 2 },
  });
});

test('errors are reported with consent only, never the harmless ones, never with anything private', async () => {
  const report = (error: unknown) => store.dispatch(adminAddErrorMessage(error));
  expect(await report(new Error('broken'))).toBeNull();
  localStorage.setItem('telemetryConsent', 'granted');
  expect(await report({ from: 'updater', error: 'x' })).toBeNull();
  expect(await report({ err: new Error('net::ERR_FAILED') })).toBeNull();
  expect(server.requests).toHaveLength(0);

  answer = () => ({ status: 400, body: { message: 'secret answer' } });
  const failure = await store
    .dispatch(login({ email: 'a@b.c', password: 'secret', rememberMe: false }))
    .catch((error: unknown) => error);
  answer = () => ({ body: { data: { id: 1 } } });
  await report({ from: 'sign-in', error: failure, metadata: { accessToken: 'secret', step: 2 } });
  const { value } = server.requests.at(-1)!.body as { value: object };
  expect(value).toMatchObject({ from: 'sign-in', error: { message: /400/ }, metadata: { step: 2 } });
  expect(JSON.stringify(value)).not.toContain('secret');
});
