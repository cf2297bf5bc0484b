// @vitest-environment happy-dom
// @vitest-environment-options {"settings":{"fetch":{"disableSameOriginPolicy":true}}}
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { PASSWORD, startTestService, type TestService } from '#service/testing/startTestService.ts';
import { installFakeBridge } from '../testing/fakeBridge.ts';

/** The page's rules against the service as it is. */
let server: TestService;
/** Access tokens live for an hour. */
let hoursLater = 0;
let seen: string[] = [];
let trouble: (path: string) => { status?: number; drop?: boolean; delayMs?: number } | undefined = () =>
  undefined;

beforeAll(async () => {
  server = await startTestService({
    now: () => Date.now() + hoursLater * 3_600_000,
    log: () => {},
    disturb: ({ method, path }) => {
      seen.push(`${method} ${path.replace(/^.*\/api\/v1/, '')}`);
      return trouble(path);
    },
  });
});
afterAll(async () => {
  // The last page's event stream is still to be opened anew.
  await new Promise((resolve) => setTimeout(resolve, 60));
  await server.stop();
});

const openPage = async (name: string) => {
  vi.resetModules();
  const bridge = installFakeBridge({}, { apiServer: server.url });
  const { httpClient, apiClient } = await import('../apiClient.ts');
  httpClient.defaults.adapter = 'http';
  const { authService } = await import('../authService.ts');
  const { setAppStore } = await import('../appStore.ts');
  const { configureStore } = await import('#renderer/dashboard/data/stores.ts');
  const { getUser, login, updateUserProperty } = await import('../actions/authActions.ts');
  const { installDashboardInterceptors } = await import('./installDashboardInterceptors.ts');
  const other = await server.signUp(name);
  const store = configureStore();
  setAppStore(store);
  installDashboardInterceptors(store);
  await store.dispatch(login({ email: other.email, password: PASSWORD, rememberMe: false }));
  const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  const load = () => store.dispatch(getUser(other.id));
  seen = [];
  return { bridge, apiClient, authService, store, other, reload, load, updateUserProperty, httpClient };
};

beforeEach(() => {
  localStorage.clear();
  trouble = () => undefined;
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

test('an expired token is renewed once for all requests that wait, and they are repeated', async () => {
  const page = await openPage('ada');
  hoursLater += 2;
  const paths = ['/secured/resources', '/secured/triggers', '/secured/sessions', '/secured/resource-folders'];
  const replies = await Promise.all([page.load(), ...paths.map((path) => page.apiClient.get(path))]);
  expect(replies.map(({ status }) => status)).toEqual([200, 200, 200, 200, 200]);
  expect(seen.filter((request) => request === 'POST /token/refresh')).toHaveLength(1);
  expect(seen).toHaveLength(11);
  expect(page.store.getState().usersReducer.user?.email).toBe('ada@example.org');
});

test('a sign-in that was ended elsewhere leaves nothing behind here', async () => {
  const page = await openPage('bob');
  await page.other.post('/secured/sessions/revoke-others', {});
  await expect(page.load()).rejects.toThrow('401');
  await expect.poll(() => page.reload).toHaveBeenCalledOnce();
  expect(localStorage.getItem('accessToken')).toBeNull();
  expect(page.bridge.names()).toContain('clearResourceCache');
});

test.each([
  ['away', { drop: true }],
  ['in trouble', { status: 503 }],
  ['slow', { delayMs: 400 }],
])('while the service is %s nobody is signed out, and afterwards all goes on', async (name, fault) => {
  const page = await openPage(`eve-${name.replace(' ', '-')}`);
  page.httpClient.defaults.timeout = 200;
  hoursLater += 2;
  trouble = () => fault;
  await expect(page.load()).rejects.toThrow();
  trouble = (path) => (path.includes('/token/refresh') ? fault : undefined);
  await expect(page.load()).rejects.toThrow();
  expect(
    await page.store.dispatch(page.updateUserProperty(page.other.id, { fullName: 'Eve' })),
  ).toBeUndefined();
  expect(page.authService.userIsAuthenticated()).toBeTruthy();
  expect(page.reload).not.toHaveBeenCalled();

  trouble = () => undefined;
  page.httpClient.defaults.timeout = 5000;
  const saved = await page.store.dispatch(page.updateUserProperty(page.other.id, { fullName: 'Eve' }));
  expect(saved?.data.data.fullName).toBe('Eve');
});
