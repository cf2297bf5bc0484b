// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FakeAnswer } from '#renderer/foundation/testing/fakeServer.ts';
import type { StarterPrefixAdvice } from '#shared/records.ts';

const PATH = '/secured/resources/heal-starter-prefixes';
let advice: Partial<StarterPrefixAdvice>;
let healed: unknown;

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  advice = { decided: true, needsHeal: true, newPrefix: ',', keepPrefixes: ['=', ','] };
  healed = { prefix: ',' };
});
afterEach(() => {
  vi.useRealTimers();
});

/** Each start of the page looks once. */
const openPage = async (userId = 7) => {
  vi.resetModules();
  const { installFakeBridge } = await import('#renderer/foundation/testing/fakeBridge.ts');
  const bridge = installFakeBridge({
    readStarterPrefixHealAdvice: () => ({ keepPrefixes: [], newPrefix: ';', needsHeal: false, ...advice }),
  });
  const { installFakeServer } = await import('#renderer/foundation/testing/fakeServer.ts');
  const answer = ({ path }: { path: string }): FakeAnswer => ({
    body: { data: path === PATH ? healed : { id: userId } },
  });
  const server = installFakeServer(answer);
  const { authService } = await import('#renderer/foundation/authService.ts');
  authService.authenticate({ id: userId, email: 'a@b.c', accessToken: 'token', refresh_token: 'r' });
  const { configureStore } = await import('#renderer/dashboard/data/stores.ts');
  const { healStarterPrefixesIfNeeded } = await import('./healStarterPrefixes.ts');
  const store = configureStore();
  const stop = store.dispatch(healStarterPrefixesIfNeeded());
  store.dispatch(healStarterPrefixesIfNeeded());
  await vi.advanceTimersByTimeAsync(0);
  return {
    stop,
    paths: server.paths,
    asked: () => bridge.payloadsOf('readStarterPrefixHealAdvice').length,
    bodies: () => server.requests.filter(({ path }) => path === PATH).map(({ body }) => body),
  };
};

test('snippets get a symbol that the keyboard has, once for each account', async () => {
  healed = { prefix: ',', inlinePrefix: ',' };
  const first = await openPage();
  expect(first.bodies()).toEqual([{ newPrefix: ',', keepPrefixes: ['='] }]);
  expect(first.paths()).toEqual([`POST ${PATH}`, 'GET /secured/users/7', 'GET /secured/resources/sync']);
  expect((await openPage()).paths()).toEqual([]);
  expect((await openPage(8)).bodies()).toHaveLength(1);
});

test('a symbol that the service doesn’t know becomes none', async () => {
  advice.newPrefix = '§';
  healed = { prefix: null };
  expect((await openPage()).bodies()).toEqual([{ newPrefix: '', keepPrefixes: ['=', ','] }]);
  expect((await openPage()).bodies()).toEqual([]);
});

test('a service that did something else is asked again at the next start', async () => {
  healed = { prefix: ';' };
  expect((await openPage()).paths()).toEqual([`POST ${PATH}`]);
  expect((await openPage()).bodies()).toHaveLength(1);
});

test('as long as the keyboard is not known the page asks again, six times in all', async () => {
  advice = { decided: false };
  const page = await openPage();
  await vi.advanceTimersByTimeAsync(29_999);
  expect(page.asked()).toBe(5);
  await vi.advanceTimersByTimeAsync(100_000);
  expect([page.asked(), page.paths()]).toEqual([6, []]);
});

test('nothing is asked any more once the dashboard has gone', async () => {
  advice = { decided: false };
  const page = await openPage();
  page.stop();
  await vi.advanceTimersByTimeAsync(100_000);
  expect(page.asked()).toBe(1);
});
