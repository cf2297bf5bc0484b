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

describe('a server that has lost snippets', () => {
  /** As a backup from before them would have it. */
  const forget = (...keys: string[]) => {
    const { db } = server.service;
    for (const key of keys) db.change('DELETE FROM snippets WHERE key = ?', key);
    db.change("UPDATE sqlite_sequence SET seq = (SELECT max(id) FROM snippets) WHERE name = 'snippets'");
  };

  test('gets them back from the computer that still has them, and nothing that was deleted', async () => {
    const { elsewhere: eve, resourceSyncService } = await openPage('eve');
    const { returnKept } = await import('./lostSnippets.ts');
    const [gone, , changed] = await Promise.all(
      ['gone', 'rare', 'changed'].map(
        async (key) => (await eve.post('/secured/resources', snippet(key))).data,
      ),
    );
    await eve.put(`/secured/resources/${changed.id}`, { ...changed, value: '<p>Newer</p>' });
    await resourceSyncService.requestSync(eve.id, { delayMs: 0 });
    await eve.delete(`/secured/resources/${gone.id}`);
    await resourceSyncService.requestSync(eve.id, { delayMs: 0 });

    forget('rare');
    server.service.db.update('snippets', changed.id, { value: changed.value, updated_at: changed.updatedAt });
    await resourceSyncService.requestSync(eve.id, { delayMs: 0 });
    expect(cachedKeys().toSorted()).toEqual(['changed', 'email', 'hello']);
    expect(await returnKept(eve.email)).toBe(2);
    expect(await returnKept(eve.email)).toBe(0);
    await resourceSyncService.requestSync(eve.id, { delayMs: 0 });
    expect(cachedKeys().toSorted()).toEqual(['changed', 'email', 'hello', 'rare']);
    expect(resourceCache.getResource(changed.id)?.value).toBe('<p>Newer</p>');
  });

  test('leaves the library here when it has lost the account, for the next one with its address', async () => {
    const { elsewhere: mia, resourceSyncService } = await openPage('mia');
    const { countKept } = await import('./lostSnippets.ts');
    await mia.post('/secured/resources', snippet('diary'));
    await resourceSyncService.requestSync(mia.id, { delayMs: 0 });

    await resourceSyncService.clearLocalCache();
    expect(await countKept(mia.email)).toBe(0);

    await resourceSyncService.initLocalCache(mia.id);
    await resourceSyncService.requestSync(mia.id, { delayMs: 0 });
    server.service.db.change('DELETE FROM accounts WHERE id = ?', mia.id);
    forget();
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
