// @vitest-environment happy-dom
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeBridge } from '../testing/fakeBridge.ts';
import type { FakeAnswer, FakeRequest } from '../testing/fakeServer.ts';

/** The rules live as long as a page, so each test gets a page of its own. */
const openPage = async (
  answer: (request: FakeRequest) => FakeAnswer | Promise<FakeAnswer>,
  answers: Parameters<typeof installFakeBridge>[0] = {},
) => {
  vi.resetModules();
  const bridge = installFakeBridge(answers);
  const { installFakeServer } = await import('../testing/fakeServer.ts');
  const { apiClient } = await import('../apiClient.ts');
  const { authService } = await import('../authService.ts');
  const { setAppStore } = await import('../appStore.ts');
  const { configureStore } = await import('#renderer/dashboard/data/stores.ts');
  const { installDashboardInterceptors } = await import('./installDashboardInterceptors.ts');
  authService.authenticate({ id: 7, email: 'a@b.c', accessToken: 'old', refresh_token: 'renew' });
  const store = configureStore();
  setAppStore(store);
  installDashboardInterceptors(store);
  const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  return { bridge, server: installFakeServer(answer), apiClient, authService, store, reload };
};

const expired: FakeAnswer = { status: 401, body: { code: 'AUTH_EXPIRED_TOKEN', message: 'Expired.' } };
const shown = (store: { getState(): { snackbarReducer: { message: unknown } } }) =>
  store.getState().snackbarReducer.message;

beforeEach(() => {
  localStorage.clear();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// The last page's event stream is still to be opened anew.
afterAll(() => new Promise((resolve) => setTimeout(resolve, 60)));

test('requests that meet an expired token share one refresh and are all repeated', async () => {
  const page = await openPage(async ({ path, headers }) => {
    if (path === '/token/refresh') {
      await new Promise((resolve) => setTimeout(resolve, 5));
      return { body: { data: { accessToken: 'new', refresh_token: 'renewed' } } };
    }
    return headers.Authorization === 'Bearer new' ? { body: { data: path } } : expired;
  });
  const paths = ['/secured/a', '/secured/b', '/secured/c', '/secured/d', '/secured/e'];
  const replies = await Promise.all(paths.map((path) => page.apiClient.get(path)));
  expect(replies.map((reply) => reply.data.data)).toEqual(paths);
  expect(page.server.paths().filter((path) => path === 'POST /token/refresh')).toHaveLength(1);
  expect(page.server.requests).toHaveLength(11);
  expect(localStorage.getItem('refresh_token')).toBe('renewed');
  await expect.poll(() => page.store.getState().usersReducer.sseConnect).toBe(1);
});

test('an answer about the old token that comes after the refresh asks for no other one', async () => {
  const page = await openPage(async ({ path, headers }) => {
    if (path === '/token/refresh') return { body: { data: { accessToken: 'new', refresh_token: 'r' } } };
    if (headers.Authorization === 'Bearer new') return {};
    if (path === '/secured/late') await new Promise((resolve) => setTimeout(resolve, 20));
    return expired;
  });
  await Promise.all([page.apiClient.get('/secured/a'), page.apiClient.get('/secured/late')]);
  expect(page.server.paths().filter((path) => path === 'POST /token/refresh')).toHaveLength(1);
});

const HOTEL = '<!doctype html><title>Sign in to the hotel</title>';

test.each([
  [200, HOTEL],
  [403, HOTEL],
  [404, '404 page not found'],
  [502, ''],
])(
  'a gateway that answers in place of the server (%s) says that the server is away',
  async (status, body) => {
    const page = await openPage(() => ({ status, body }));
    await expect(page.apiClient.get('/secured/users/7')).rejects.toThrow('not from the server');
    expect(shown(page.store)).toMatch(/maintenance/i);
    expect(localStorage.getItem('accessToken')).toBe('old');
    expect(page.reload).not.toHaveBeenCalled();
  },
);

test('a session that was ended elsewhere leaves an open form in place until it is closed', async () => {
  vi.useFakeTimers();
  const page = await openPage(() => ({ status: 401, body: { code: 'AUTH_SESSION_INVALIDATED' } }));
  const dialog = (opened: boolean) =>
    page.store.dispatch({ type: 'TOGGLE_GLOBAL_MODAL', payload: { opened } });
  dialog(true);
  await expect(page.apiClient.get('/secured/a')).rejects.toThrow();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(localStorage.getItem('accessToken')).toBeNull();
  expect(page.reload).not.toHaveBeenCalled();
  dialog(false);
  expect(page.reload).toHaveBeenCalledOnce();
});

test('a request that is refused for its token, but carries none, is repeated once only', async () => {
  const page = await openPage(({ path }) =>
    path === '/token/refresh' ? { body: { data: { accessToken: 'new', refresh_token: 'r' } } } : expired,
  );
  await expect(page.apiClient.post('/secured/execute-resource', {})).rejects.toThrow('401');
  expect(page.server.requests).toHaveLength(3);
});

test('tokens that arrive after a change of account are not taken', async () => {
  const page = await openPage(({ path }) => {
    if (path !== '/token/refresh') return expired;
    page.authService.signOut();
    page.authService.authenticate({ id: 8, email: 'b@b.c', accessToken: 'hers', refresh_token: 'hers' });
    return { body: { data: { accessToken: 'new', refresh_token: 'r' } } };
  });
  await expect(page.apiClient.get('/secured/a')).rejects.toThrow('Refresh token failed');
  expect(localStorage.getItem('accessToken')).toBe('hers');
  expect(page.reload).not.toHaveBeenCalled();
});

test('a token in the body is renewed for the repetition', async () => {
  const page = await openPage(({ path, body }) => {
    if (path === '/token/refresh') return { body: { data: { accessToken: 'new', refresh_token: 'r' } } };
    return (body as { accessToken: string }).accessToken === 'new' ? {} : expired;
  });
  const body = JSON.stringify({ resourceKeyIdentifier: 'hi', accessToken: 'old' });
  await page.apiClient.post('/secured/execute-resource', body, { headers: { 'Content-Type': 'text/plain' } });
  expect(page.server.requests.at(-1)?.headers.Authorization).toBeUndefined();
});

test('a refused refresh ends the session; everybody who waited hears of it', async () => {
  const page = await openPage(({ path }) =>
    path === '/token/refresh' ? { status: 401, body: { code: 'REFRESH_REFUSED' } } : expired,
  );
  const results = await Promise.allSettled([
    page.apiClient.get('/secured/a'),
    page.apiClient.get('/secured/b'),
  ]);
  for (const result of results) expect(result).toMatchObject({ reason: { message: 'Refresh token failed' } });
  await expect.poll(() => page.reload).toHaveBeenCalledOnce();
  expect(localStorage.getItem('accessToken')).toBeNull();
  const [off, ...rest] = page.bridge.messages.filter(({ name }) => !/^(read|detect)/.test(name));
  expect(off).toEqual({ name: 'applyWatchToggle', payload: { state: false, force: true } });
  expect(rest.map(({ name }) => name)).toEqual([
    'stopMatcher',
    'disarmTutorialDemo',
    'getLastHeard',
    'clearResourceCache',
    'clearStoredResultHistory',
    'forgetExecutedResourcesOfUser',
    'forceHideQuickAccessWindow',
    'toggleResourcePreview',
    'toggleQuickAccessWindow',
  ]);
});

test.each<[string, FakeAnswer]>([
  ['away', 'ERR_NETWORK'],
  ['slow', 'ECONNABORTED'],
  ['in trouble', { status: 503 }],
  ['not itself', { body: '<html>Please sign in to the hotel network</html>' }],
])('a service that is %s signs nobody out', async (_, answer) => {
  const page = await openPage(({ path }) => (path === '/token/refresh' ? answer : expired));
  await expect(page.apiClient.get('/secured/a')).rejects.toThrow();
  await expect(page.apiClient.get('/secured/a')).rejects.toThrow();
  expect(localStorage.getItem('accessToken')).toBe('old');
  expect(page.authService.isSigningOut()).toBe(false);
  expect(page.reload).not.toHaveBeenCalled();
});

test('an ended session is told to the user, and the page starts anew', async () => {
  const page = await openPage(() => ({ status: 401, body: { code: 'AUTH_SESSION_INVALIDATED' } }), {
    forgetExecutedResourcesOfUser: () => {
      throw new Error('no handler');
    },
  });
  vi.useFakeTimers();
  await Promise.allSettled([page.apiClient.get('/secured/a'), page.apiClient.get('/secured/b')]);
  await vi.advanceTimersByTimeAsync(1999);
  expect(shown(page.store)).toBe('Session expired, please log in again.');
  expect(localStorage.getItem('accessToken')).toBeNull();
  expect(page.reload).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(page.reload).toHaveBeenCalledOnce();
});

test("the user reads the server's words, or that something is wrong with it", async () => {
  const answers: Record<string, FakeAnswer> = {
    '/secured/name': { status: 400, body: { message: ' Name is too short. ' } },
    '/secured/nested': { status: 409, body: { error: { message: 'Taken.' }, message: 'Conflict' } },
    '/secured/down': { status: 503, body: { message: 'x' } },
    '/secured/statistics/7': { status: 503 },
  };
  const page = await openPage(({ path }) => answers[path] ?? {});
  const after = async (path: string) => {
    await page.apiClient.get(path).catch(() => {});
    return shown(page.store);
  };
  expect(await after('/secured/name')).toBe('Name is too short.');
  expect(await after('/secured/nested')).toBe('Taken.');
  expect(await after('/secured/down')).toContain('performing maintenance');
  page.store.dispatch({ type: 'SET_SNACKBAR_SUCCESS', payload: { message: '' } });
  expect(await after('/secured/statistics/7')).toBe('');
});

test('requests tell the language, the device and the system', async () => {
  const page = await openPage(() => ({}), {
    readOsRelease: '6.1.0',
    detectDisplayServer: 'wayland-xwayland',
    readKeyboardLayoutLabel: 'Русская',
  });
  await expect.poll(() => page.bridge.names()).toContain('detectDisplayServer');
  page.store.dispatch({ type: 'SET_LOCALE', payload: 'fr' });
  await page.apiClient.get('/secured/a');
  expect(page.server.requests[0]?.headers).toMatchObject({
    'X-Language': 'fr',
    'X-Platform': 'linux-wayland-xwayland',
    'X-Platform-Release': '6.1.0',
    'X-App-Version': '1.2.3',
    'X-Keyboard-Layout': encodeURIComponent('Русская'),
    'X-Device-Id': 'device-1',
    'X-Device-Name': 'B%C3%BCro',
    Authorization: 'Bearer old',
  });
});

test('a new account waits for the keyboard, but not for long', async () => {
  const page = await openPage(() => ({}), { readKeyboardLayoutLabel: () => new Promise(() => {}) });
  vi.useFakeTimers();
  const sent = page.apiClient.post('/users', {});
  await vi.advanceTimersByTimeAsync(1499);
  expect(page.server.requests).toHaveLength(0);
  await vi.advanceTimersByTimeAsync(1);
  await sent;
  expect(page.server.requests).toHaveLength(1);
});
