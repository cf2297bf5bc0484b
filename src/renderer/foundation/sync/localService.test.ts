// @vitest-environment happy-dom
// @vitest-environment-options {"settings":{"fetch":{"disableSameOriginPolicy":true}}}
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { cacheHandlers } from '#main/cache/cacheHandlers.ts';
import { resourceCache } from '#main/cache/resourceCache.ts';
import type { SettingsStore } from '#main/settingsStore.ts';
import { snippet } from '#service/testing/client.ts';
import { startTestService, type TestService } from '#service/testing/startTestService.ts';
import { type Answers, installFakeBridge } from '../testing/fakeBridge.ts';

/** The page between the service and the main process's cache, both as they are. */
let server: TestService;
let syncs: string[] = [];
const folder = mkdtempSync(join(tmpdir(), 'cache-'));

beforeAll(async () => {
  server = await startTestService({
    log: () => {},
    disturb: ({ path }) => {
      if (path.includes('/resources/sync')) syncs.push(path);
      return undefined;
    },
  });
});
afterAll(async () => {
  resourceCache.close();
  rmSync(folder, { recursive: true });
  await server.stop();
});

const openPage = async (name: string) => {
  vi.resetModules();
  const settings = { get: () => undefined, set: () => {} } as unknown as SettingsStore;
  installFakeBridge(cacheHandlers({ userDataFolder: folder, settings }) as Answers, {
    apiServer: server.url,
  });
  const { httpClient } = await import('../apiClient.ts');
  const { authService } = await import('../authService.ts');
  const { resourceSyncService } = await import('./resourceSyncService.ts');
  const elsewhere = await server.signUp(name);
  const { id, email, accessToken, refreshToken } = elsewhere;
  authService.authenticate({ id, email, accessToken, refresh_token: refreshToken });
  httpClient.defaults.headers.common.Authorization = `Bearer ${accessToken}`;
  await resourceSyncService.initLocalCache(id);
  await resourceSyncService.requestSync(id, { delayMs: 0 });
  return { elsewhere, resourceSyncService };
};
const cachedKeys = () => resourceCache.getAllResources().map(({ key }) => key);

test('the cache follows a change made elsewhere by one delta, however often it is told', async () => {
  const { elsewhere, resourceSyncService } = await openPage('ada');
  expect(cachedKeys()).toContain('hello');
  syncs = [];
  const saved = await elsewhere.post('/secured/resources', snippet('lunch', { value: '<p>Adas lunch</p>' }));
  // As often as the event stream may say so.
  const told = [1, 2, 3].map(() => resourceSyncService.requestSync(elsewhere.id));
  await Promise.all(told);
  expect(cachedKeys()).toContain('lunch');
  expect(syncs).toHaveLength(1);

  await elsewhere.delete(`/secured/resources/${saved.data.id}`);
  await resourceSyncService.requestSync(elsewhere.id, { delayMs: 0 });
  expect(cachedKeys()).not.toContain('lunch');
});

test('another account finds nothing of the one before, neither in the cache nor in its file', async () => {
  const ada = await openPage('grace');
  await ada.elsewhere.post('/secured/resources', snippet('secret', { value: '<p>Graces diary</p>' }));
  await ada.resourceSyncService.requestSync(ada.elsewhere.id, { delayMs: 0 });
  expect(cachedKeys()).toContain('secret');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const late = ada.resourceSyncService.requestSync(ada.elsewhere.id, { fullResync: true, delayMs: 0 });
  await ada.resourceSyncService.clearLocalCache();
  await late;
  await openPage('bob');
  expect(cachedKeys().sort()).toEqual(['email', 'hello']);
  resourceCache.close();
  expect(readFileSync(join(folder, 'resources.sqlite')).includes('Graces diary')).toBe(false);
});

describe('a server that has an old backup', () => {
  const textOf = (key: string) => resourceCache.getResourcesByKey(key).map(({ value }) => value);

  test('gets back what only this computer has, whatever others have saved before it is asked', async () => {
    const { elsewhere: eve, resourceSyncService } = await openPage('eve');
    const { countKept, returnKept } = await import('./lostSnippets.ts');
    const sync = () => resourceSyncService.requestSync(eve.id, { delayMs: 0 });
    const create = async (key: string) => (await eve.post('/secured/resources', snippet(key))).data;
    const change = async ({ id }: { id: number }, fields: object) =>
      (await eve.put(`/secured/resources/${id}`, fields)).data;
    const [old, renamed, rewritten, unwanted] = [
      await create('old'),
      await create('renamed'),
      await create('rewritten'),
      await create('unwanted'),
    ];
    const restore = await server.backUp();
    await change(renamed, { value: '<p>Lost</p>' });
    const { updatedAt: expectedUpdatedAt } = await change(rewritten, { value: '<p>Lost</p>' });
    const lost = [await create('lost1'), await create('lost2')];
    await sync();
    await restore();

    // The same number, the newest snippet that the program knows, another name, another text.
    const answer = await eve.post('/secured/resources', snippet('new'));
    expect(answer.data.id).toBe(lost[0].id);
    await resourceSyncService.storeSaved(answer.data, answer.body.history);
    expect(textOf('lost1')).toEqual(['<p>lost1</p>']);
    // A form that was open all the time would give the old text a new name.
    expect(await change(rewritten, { name: 'Half of it', expectedUpdatedAt })).toBeUndefined();
    await change(renamed, { name: 'Renamed since' });
    await change(rewritten, { value: '<p>Written since</p>' });
    await eve.delete(`/secured/resources/${unwanted.id}`);
    await sync();
    expect(cachedKeys().toSorted()).toEqual(['email', 'hello', 'new', 'old', 'renamed', 'rewritten']);

    expect(await countKept(eve.email)).toBe(4);
    expect(await returnKept(eve.email)).toBe(4);
    await sync();
    expect(['lost1', 'lost2', 'old', 'new', 'renamed'].map(textOf)).toEqual([
      ['<p>lost1</p>'],
      ['<p>lost2</p>'],
      [old.value],
      ['<p>new</p>'],
      ['<p>Lost</p>'],
    ]);
    expect(resourceCache.getResource(renamed.id)?.name).toBe('Renamed since');
    // Two people's texts: neither may go without a word.
    expect(textOf('rewritten')).toEqual(['<p>Written since</p>', '<p>Lost</p>']);
    expect(await countKept(eve.email)).toBe(0);
  });

  test('leaves the library here when it has lost the account, for the next one with its address', async () => {
    const restore = await server.backUp();
    const { elsewhere: mia, resourceSyncService } = await openPage('mia');
    const { countKept } = await import('./lostSnippets.ts');
    await mia.post('/secured/resources', snippet('diary'));
    await resourceSyncService.requestSync(mia.id, { delayMs: 0 });

    await resourceSyncService.clearLocalCache();
    expect(await countKept(mia.email)).toBe(0);

    await resourceSyncService.initLocalCache(mia.id);
    await resourceSyncService.requestSync(mia.id, { delayMs: 0 });
    await restore();
    // The session ends before the library was opened in this run.
    resourceCache.close();
    await resourceSyncService.clearLocalCache();
    expect(resourceCache.getAllResources()).toEqual([]);

    const { resourceSyncService: again } = await openPage('mia');
    const { returnKept } = await import('./lostSnippets.ts');
    expect(await returnKept('Mia@Example.org ')).toBe(1);
    await again.requestSync(localStorage.getItem('id'), { delayMs: 0 });
    expect(cachedKeys().toSorted()).toEqual(['diary', 'email', 'hello']);
  });
});
