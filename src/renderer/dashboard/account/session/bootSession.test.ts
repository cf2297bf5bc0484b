// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { createBootSession } from './bootSession.ts';

const account = { id: 7, email: 'ada@example.org', theme: 'system', appStartupOnLaunch: true };
const whole: FakeAnswer = { body: { data: account } };

let answers: FakeAnswer[];
let server: ReturnType<typeof installFakeServer>;

const start = async () => {
  const store = configureStore();
  const navigate = vi.fn();
  const onFailed = vi.fn();
  const boot = createBootSession({ store, navigate, onFailed });
  authService.init();
  await boot.run();
  return { store, navigate, onFailed, loading: () => store.getState().generalReducer.loading };
};

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  for (const [key, value] of Object.entries({ accessToken: 'a.b.c', id: 7, email: account.email })) {
    localStorage.setItem(key, String(value));
  }
  installFakeBridge({ getSystemTheme: 'light' });
  answers = [];
  server = installFakeServer(() => answers.shift() ?? whole);
  vi.spyOn(resourceSyncService, 'initLocalCache').mockResolvedValue({ hasAny: false, lastSyncTime: null });
  vi.spyOn(resourceSyncService, 'requestSync').mockResolvedValue(null);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('without a stored session the sign-in screens open at once', async () => {
  localStorage.removeItem('accessToken');
  const { navigate, loading } = await start();
  expect(navigate).toHaveBeenCalledWith('/');
  expect(loading()).toBe(false);
  expect(server.requests).toEqual([]);
});

test('the account brings its theme, its way to start and its snippets', async () => {
  const { onFailed, loading } = await start();
  expect(loading()).toBe(false);
  expect(onFailed).toHaveBeenLastCalledWith(false);
  expect(localStorage.getItem('theme')).toBe('light');
  expect(localStorage.getItem('appStartupOnLaunch')).toBe('true');
  await vi.advanceTimersByTimeAsync(0);
  expect(resourceSyncService.requestSync).toHaveBeenCalledWith(7, { delayMs: 0 });
});

test('a service that is away is asked for two minutes, and again once the computer is online', async () => {
  answers = Array(7).fill('ERR_NETWORK');
  const { onFailed, loading } = await start();
  for (const [index, seconds] of [2, 4, 8, 15, 30, 60].entries()) {
    expect(loading()).toBe(true);
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
    expect(server.requests).toHaveLength(index + 1);
    await vi.advanceTimersByTimeAsync(1);
    expect(server.requests).toHaveLength(index + 2);
  }
  expect(onFailed).toHaveBeenLastCalledWith(true);
  expect(loading()).toBe(false);

  // The failure's screen must not come back when the client's rules take over.
  answers = [{ status: 401, body: { code: 'AUTH_INVALID_TOKEN' } }];
  window.dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(0);
  expect(onFailed).toHaveBeenLastCalledWith(false);
  expect(loading()).toBe(false);
});

test('a service that is away for longer brings the dashboard back with it', async () => {
  answers = Array(8).fill('ERR_NETWORK');
  const { onFailed, loading } = await start();
  await vi.advanceTimersByTimeAsync(119_000 + 60_000);
  expect(server.requests).toHaveLength(8);
  expect([onFailed.mock.lastCall, loading()]).toEqual([[true], false]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onFailed).toHaveBeenLastCalledWith(false);
  // From now on a network that comes back is nothing to start anew for.
  window.dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(200_000);
  expect(server.requests).toHaveLength(9);
});

test.each([
  ['a refusal that asking again would not change', { status: 400 }, true],
  ['an answer without an account', { body: {} }, true],
  [
    'an unusable token, which the rules of the client look after',
    { status: 401, body: { code: 'AUTH_INVALID_TOKEN' } },
    false,
  ],
])('%s', async (_, answer, failed) => {
  answers = [answer];
  const { onFailed, loading } = await start();
  await vi.advanceTimersByTimeAsync(200_000);
  expect(onFailed.mock.calls).toEqual([[failed]]);
  expect(loading()).toBe(false);
  expect(server.requests).toHaveLength(1);
});

test('a session that was ended elsewhere is no trouble of the service: the screens say what has happened', async () => {
  const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  // The client's rules have begun to leave it.
  vi.spyOn(authService, 'isSigningOut').mockReturnValue(true);
  answers = [{ status: 401, body: { code: 'AUTH_SESSION_INVALIDATED' } }];
  const { onFailed, loading } = await start();
  await vi.advanceTimersByTimeAsync(200_000);
  expect(onFailed.mock.calls).toEqual([[false]]);
  expect(loading()).toBe(false);
  expect(reload).not.toHaveBeenCalled();
});

test('a forbidden account ends the session', async () => {
  const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  const bridge = installFakeBridge({ getSystemTheme: 'light' });
  answers = [{ status: 403, body: { code: 'FORBIDDEN' } }];
  const { navigate } = await start();
  await vi.advanceTimersByTimeAsync(0);
  expect(bridge.payloadsOf('applyWatchToggle')).toEqual([{ state: false, force: true }]);
  expect(bridge.names()).toEqual(
    expect.arrayContaining(['clearResourceCache', 'forgetExecutedResourcesOfUser']),
  );
  expect(localStorage.getItem('accessToken')).toBeNull();
  expect(navigate).toHaveBeenCalledWith('/auth');
  expect(reload).toHaveBeenCalledOnce();
});
