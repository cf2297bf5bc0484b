// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { setAppStore } from '../appStore.ts';
import { authService } from '../authService.ts';
import { serverNow } from '../serverClock.ts';
import { installFakeBridge } from '../testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '../testing/fakeServer.ts';
import { createResourceSyncService } from './resourceSyncService.ts';

const store = configureStore();
setAppStore(store);
let library: Record<string, unknown> = {};
let answer: FakeAnswer | null = null;
let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let service: ReturnType<typeof createResourceSyncService>;

const serverTime = '2026-12-22T10:00:00.000Z';
const applied = () =>
  bridge.payloadsOf('applyResourceSync') as { updated: { id: number }[]; deletedIds: number[] }[];

beforeEach(() => {
  localStorage.clear();
  authService.authenticate({ id: 7, email: 'a@b.c', accessToken: 'token', refresh_token: 'r' });
  library = { updated: [{ id: 1 }], deletedIds: [], fullSnapshot: false, serverTime };
  answer = null;
  bridge = installFakeBridge({
    initResourceCacheForUser: { ok: true, hasAny: true, lastSyncTime: null },
    getResourceCacheSyncTime: '2026-12-21T00:00:00.000Z',
    resourceCacheHasAny: true,
    applyResourceSync: { inserted: 1, updated: 0, deleted: 0, totalAfter: 1 },
  });
  server = installFakeServer(() => answer ?? { body: { data: library } });
  service = createResourceSyncService();
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a delta asks for what has changed since the cache was last filled, and hands it over', async () => {
  const heard: string[] = [];
  service.subscribeLibrary((userId) => heard.push(userId));
  await service.runSync(7);
  expect(server.requests[0]).toMatchObject({
    path: '/secured/resources/sync',
    // The same address each time: the browser asks once whether the page may call it.
    params: { userId: 7, scope: 'all', mode: 'inline' },
    headers: { 'X-Sync-Since': '2026-12-21T00:00:00.000Z' },
  });
  expect(applied()).toMatchObject([{ ...library, userId: 7, deletedIds: [-1] }]);
  expect(heard).toEqual(['7', '7']);
  expect(Math.abs(serverNow() - Date.parse(serverTime))).toBeLessThan(5000);

  await service.runSync(7);
  expect(bridge.names().filter((name) => name === 'initResourceCacheForUser')).toHaveLength(1);
});

test('what this computer could not take in is asked for again, such as with a full disk', async () => {
  vi.useFakeTimers();
  let isFull = true;
  bridge.answers.applyResourceSync = () => (isFull ? Promise.reject(new Error('disk is full')) : {});
  await service.runSync(7);
  isFull = false;
  await vi.advanceTimersByTimeAsync(20_000);
  expect(applied()).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(applied()).toHaveLength(2);

  // By then somebody else may use the program.
  isFull = true;
  await service.runSync(7);
  authService.authenticate({ id: 8, email: 'd@e.f', accessToken: 'token', refresh_token: 'r' });
  isFull = false;
  await vi.advanceTimersByTimeAsync(20_000);
  expect(applied().at(-1)).toMatchObject({ userId: '8' });
});

test('an empty library is believed only when the server restricts it, or nothing would be lost', async () => {
  library = { fullSnapshot: true, serverTime };
  await service.runSync(7);
  await service.fullResync(7);
  expect(applied()).toEqual([]);
  expect(service.lastSyncOutcome()).toMatchObject({ ok: false, reason: 'empty_snapshot_refused' });

  library = { fullSnapshot: true, serverTime, scopesRestricted: true };
  await service.runSync(7);
  expect(applied()).toMatchObject([{ updated: [], deletedIds: [-1] }]);

  bridge.answers.resourceCacheHasAny = false;
  library = { fullSnapshot: true, serverTime };
  await service.runSync(7);
  expect(applied()).toHaveLength(2);
});

test('a user who sees more again gets the whole library, however often that has to be tried', async () => {
  localStorage.setItem('zqScopesRestricted:7', 'true');
  server = installFakeServer(({ headers }) =>
    headers['X-Sync-Since'] ? { body: { data: library } } : 'ERR_NETWORK',
  );
  await service.runSync(7);
  expect(applied()).toEqual([]);
  expect(localStorage.getItem('zqScopesRestricted:7')).toBe('true');

  server = installFakeServer(({ headers }) => ({
    body: { data: { ...library, fullSnapshot: !headers['X-Sync-Since'] } },
  }));
  await service.runSync(7);
  expect(applied()).toMatchObject([{ fullSnapshot: true }]);
  expect(localStorage.getItem('zqScopesRestricted:7')).toBe('false');
});

test('what could not be stored is asked for again', async () => {
  localStorage.setItem('zqScopesRestricted:7', 'true');
  library = { ...library, fullSnapshot: true };
  Object.assign(bridge.answers, {
    applyResourceSync: () => {
      throw new Error('disk full');
    },
  });
  await service.runSync(7);
  expect(localStorage.getItem('zqScopesRestricted:7')).toBe('true');
});

test('after a sign-out no late answer fills the cache', async () => {
  vi.spyOn(authService, 'isSigningOut').mockReturnValue(true);
  await service.runSync(7);
  expect(applied()).toEqual([]);
});

test('a failure leaves the cache as it is and says why', async () => {
  answer = { status: 503 };
  expect(await service.fullResync(7)).toBeNull();
  expect(service.lastSyncOutcome()).toMatchObject({ ok: false, reason: 'http_503' });
  answer = 'ERR_NETWORK';
  await service.fullResync(7);
  expect(service.lastSyncOutcome()).toMatchObject({ reason: 'network' });
  answer = { body: {} };
  await service.fullResync(7);
  expect(service.lastSyncOutcome()).toMatchObject({ reason: 'empty_response' });
  expect(applied()).toEqual([]);
});

test("the tutorial's snippet stands in the cache while its lesson needs it", async () => {
  service.setTutorialModalOpen(true);
  await service.setHotkeyDemo({ key: 'hi', value: 'Hello!', name: 'Demo' }, 7);
  expect(applied().at(-1)).toMatchObject({
    updated: [{ id: -1, key: 'hi', value: 'Hello!', user_id: 7 }],
    serverTime: '2026-12-21T00:00:00.000Z',
  });

  library = { ...library, updated: [{ id: '-1' }, { id: 2 }], fullSnapshot: true };
  await service.runSync(7);
  expect(applied().at(-1)?.updated).toMatchObject([{ id: 2 }, { id: -1, key: 'hi' }]);
  expect(applied().at(-1)?.deletedIds).toEqual([]);

  service.setDemoTryoutPending(true);
  service.setTutorialModalOpen(false);
  await service.runSync(7);
  expect(applied().at(-1)?.updated).toHaveLength(2);

  await service.recordExpansionSuccess(5);
  await service.requestSync(7, { delayMs: 0 });
  expect(applied().at(-1)?.deletedIds).toEqual([-1]);
});

test('a cache that was never filled does not learn a time from the demo', async () => {
  bridge.answers.getResourceCacheSyncTime = null;
  service.setTutorialModalOpen(true);
  await service.setHotkeyDemo({ key: 'hi' }, 7);
  expect(applied()).toMatchObject([{ serverTime: '' }]);
  await service.setHotkeyDemo({}, undefined);
  expect(bridge.payloadsOf('deleteCachedResource')).toEqual([{ id: -1 }]);
});

test('a lesson that ends while its snippet is on the way leaves none', async () => {
  service.setTutorialModalOpen(true);
  await Promise.all([service.setHotkeyDemo({ key: 'hi' }, 7), service.setHotkeyDemo(null, 7)]);
  expect(applied()).toEqual([]);
});

test('new activation settings stop the matcher, refresh the cache, then wake it', async () => {
  service.setMainActive(true);
  const options = { mode: 'inline', expansionStyle: 'delimiter', expandOnPunctuation: true };
  const calls = [service.applyActivationConfig(7, options)];
  for (const mode of ['inline', 'trigger-based', 'inline'])
    calls.push(service.applyActivationConfig(7, { mode }));
  await Promise.all(calls);
  const steps = bridge.names().filter((name) => /Matcher|applyResourceSync/.test(name));
  const round = ['stopMatcher', 'applyResourceSync', 'configureMatcher'];
  expect(steps).toEqual([...round, ...round]);
  expect(bridge.payloadsOf('configureMatcher')).toEqual([
    { enabled: true, expansionStyle: 'delimiter', expandOnPunctuation: true },
    { enabled: true, expansionStyle: 'instant', expandOnPunctuation: false },
  ]);

  service.setMainActive(false);
  await service.applyActivationConfig(null, { mode: 'inline' });
  expect(bridge.payloadsOf('configureMatcher').at(-1)).toMatchObject({ enabled: false });
});

test('a sign-out in the midst of new activation settings leaves the matcher stopped', async () => {
  service.setMainActive(true);
  const isSigningOut = vi.spyOn(authService, 'isSigningOut');
  Object.assign(bridge.answers, { stopMatcher: () => void isSigningOut.mockReturnValue(true) });
  await service.applyActivationConfig(7, { mode: 'inline' });
  expect(bridge.names()).toContain('stopMatcher');
  expect(bridge.names()).not.toContain('configureMatcher');
});

test.each([
  [';', [], { value: ';', source: 'ipc' }],
  [
    null,
    [
      { id: 1, prefix: ',' },
      { id: 2, prefix: '/' },
      { id: 3, prefix: '/' },
    ],
    { value: '/', source: 'rows' },
  ],
  [
    null,
    [
      { id: 1, prefix: ',' },
      { id: 2, prefix: '/' },
    ],
    { value: ',', source: 'rows' },
  ],
  [
    null,
    [{ id: 1 }, { id: 2, prefix: '/', user_id: 8 }, { id: -1, prefix: '/' }],
    { value: null, source: 'rows' },
  ],
  [null, [], { value: '=', source: 'account' }],
])('teaches the prefix that the keyboard (%j) and the library suggest', async (answered, rows, expected) => {
  store.dispatch({
    type: 'GET_USER_SUCCESS',
    payload: { data: { id: 7, triggersState: { inlinePrefix: '=' } } },
  });
  store.dispatch({ type: 'RESET_RESOURCES' });
  store.dispatch({ type: 'GET_RESOURCES_SUCCESS', payload: { data: { data: rows } } });
  bridge.answers.readPrefixToTeach = answered;
  const heard = vi.fn();
  service.subscribeTeachPrefix(heard);
  await service.refreshTeachPrefix(7);
  await service.refreshTeachPrefix('7');
  expect(heard).toHaveBeenCalledOnce();
  expect(service.getTeachPrefixDetails(7)).toMatchObject(expected);
  expect(service.getTeachPrefix(8)).toBeNull();
});

test('the beacons say only what is known', async () => {
  await service.recordExpansionSuccess(12, { demo: true, demoPart: 'bare' });
  await service.recordExpansionSuccess(0, { demoPart: 'bare' });
  await service.recordExpansionSuccess('many', { demo: true, demoPart: 'all' });
  await service.recordTutorialOutcome({ outcome: 'skipped', step: 'welcome', stepNumber: 100 });
  expect(server.requests.map(({ body }) => body)).toEqual([
    { resources_success: true, chars_saved: 12, demo: true, demoPart: 'bare' },
    { resources_success: true },
    { resources_success: true, demo: true },
    { outcome: 'skipped', step: 'welcome' },
  ]);
  localStorage.removeItem('accessToken');
  await service.recordExpansionSuccess(12);
  expect(server.requests).toHaveLength(4);
});

test('the clean-up goes on whatever fails, and rows are the own ones only', async () => {
  const fail = () => {
    throw new Error('closed');
  };
  Object.assign(bridge.answers, { disarmTutorialDemo: fail, clearResourceCache: fail });
  await service.clearLocalCache({ onPurpose: true });
  expect(bridge.names()).toEqual(['disarmTutorialDemo', 'clearResourceCache', 'clearStoredResultHistory']);

  const rows = [
    { id: 1, userId: 7 },
    { id: 2, userId: 8 },
    { id: -1, userId: 7 },
    { id: 3, userId: null },
  ];
  Object.assign(bridge.answers, { getAllCachedResources: rows });
  expect((await service.ownedRows('7')).map(({ id }) => id)).toEqual([1]);
});

test('a library that comes in pages goes on where the line broke, also in the next run', async () => {
  vi.useFakeTimers();
  let time: string | null = null;
  const taken: number[] = [];
  Object.assign(bridge.answers, {
    getResourceCacheSyncTime: () => time,
    listCachedTriggerKeys: [],
    applyResourceSync: (batch: { updated: { id: number }[]; serverTime: string }) => {
      taken.push(...batch.updated.map(({ id }) => id));
      time = batch.serverTime;
      return { inserted: batch.updated.length, updated: 0, deleted: 0, totalAfter: taken.length };
    },
  });
  const pages: Record<string, object> = {
    '': { updated: [{ id: 1 }], next: 'T 1 all', upTo: 1 },
    'T 1 all': { updated: [{ id: 2 }], next: 'T 2 all', after: 1, upTo: 2 },
    'T 2 all': { updated: [], after: 2 },
  };
  let breaks = 2;
  server = installFakeServer(({ headers }) => {
    const page = pages[headers['X-Sync-Since'] ?? ''];
    if (time && breaks-- > 0) return 'ERR_NETWORK';
    return { body: { data: { deletedIds: [], fullSnapshot: true, serverTime, ...page } } };
  });
  const running = service.runSync(7);
  await vi.runAllTimersAsync();
  await running;
  expect([taken, time]).toEqual([[1, 2], serverTime]);

  [time, breaks] = ['T 1 all', 0];
  await service.runSync(7);
  expect([taken, time]).toEqual([[1, 2, 2], serverTime]);
});
