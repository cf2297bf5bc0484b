// @vitest-environment happy-dom
// @vitest-environment-options {"settings":{"fetch":{"disableSameOriginPolicy":true}}}
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { InternalAxiosRequestConfig } from 'axios';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { cacheHandlers } from '#main/cache/cacheHandlers.ts';
import { resourceCache } from '#main/cache/resourceCache.ts';
import { openSettingsStore } from '#main/settingsStore.ts';
import { httpClient } from '#renderer/foundation/apiClient.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { type Answers, installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import type { Client } from '../../../service/testing/client.ts';
import { startTestService, type TestService } from '../../../service/testing/startTestService.ts';
import { configureStore } from '../dashboard/data/stores.ts';
import * as snippets from './resourceActions.ts';
import * as folders from './resourceFolderActions.ts';
import type { ResourceCreateBody, ResourceUpdateBody, Snippet } from './snippetRecords.ts';

/** The page's calls between the service and the main process's cache, both as they are. */
const folder = mkdtempSync(join(tmpdir(), 'snippets-'));
const handlers = cacheHandlers({ userDataFolder: folder, settings: openSettingsStore(folder) });
const bridge = installFakeBridge(handlers as Answers);
const changed = vi.fn();
let server: TestService;
let requests: string[] = [];
let trouble: (request: string) => { status?: number; delayMs?: number } | undefined;
let store: ReturnType<typeof configureStore>;
let user: Client;

beforeAll(async () => {
  httpClient.defaults.adapter = 'http';
  window.addEventListener(snippets.SNIPPETS_CHANGED, changed);
  server = await startTestService({
    log: () => {},
    disturb: ({ method, path }) => {
      const request = `${method} ${path.replace(/^.*\/api\/v1/, '')}`;
      requests.push(request);
      return trouble(request);
    },
  });
  appConfig.api.baseApi = `${server.url}/api/v1`;
});
afterAll(async () => {
  resourceCache.close();
  rmSync(folder, { recursive: true });
  await server.stop();
});

let accounts = 0;
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  trouble = () => undefined;
  accounts += 1;
  user = await server.signUp(`user${accounts}`);
  const { id, email, accessToken, refreshToken } = user;
  authService.authenticate({ id, email, accessToken, refresh_token: refreshToken });
  httpClient.defaults.headers.common.Authorization = `Bearer ${accessToken}`;
  await resourceSyncService.initLocalCache(id);
  await resourceSyncService.requestSync(id, { delayMs: 0 });
  store = configureStore();
  requests = [];
  changed.mockClear();
  bridge.messages.length = 0;
});

const body = (key: string, value = `<p>${key}</p>`): ResourceCreateBody => ({
  user_id: user.id,
  name: `Snippet ${key}`,
  key,
  prefix: ';',
  type: 'text',
  value,
  variableChoices: null,
  resource_folders_ids: null,
  folder_name: null,
});
const create = async (key: string) => {
  const reply = await store.dispatch(snippets.addResource(body(key)));
  return reply!.data.data;
};
/** Made on another computer. */
const createElsewhere = async (key: string): Promise<Snippet> =>
  (await user.post('/secured/resources', body(key))).data;
const update = (row: Snippet, changes: Partial<ResourceUpdateBody> = {}): ResourceUpdateBody => {
  const { user_id, variableChoices, ...fields } = body(row.key);
  const { id, key, updatedAt } = row;
  return { ...fields, id, alreadySavedKeyIdentifier: key, expectedUpdatedAt: updatedAt, ...changes };
};
const cached = (key: string) => resourceCache.getAllResources().find((row) => row.key === key)?.value;
/** Keeps requests back until the answer is called. */
const hold = (isMeant: (request: InternalAxiosRequestConfig) => boolean) => {
  const gate = Promise.withResolvers<void>();
  const { request } = httpClient.interceptors;
  const id = request.use(async (config) => {
    if (isMeant(config)) await gate.promise;
    return config;
  });
  return () => {
    request.eject(id);
    gate.resolve();
  };
};
const syncs = () => requests.filter((request) => request.includes('/resources/sync'));

test('a new snippet expands as soon as it is saved, and costs one small sync', async () => {
  await create('lunch');
  expect(cached('lunch')).toBe('<p>lunch</p>');
  expect(syncs()).toHaveLength(1);
  expect(bridge.payloadsOf('applyResourceSync')).toMatchObject([{ updated: [{ key: 'lunch' }] }]);
  expect(changed).not.toHaveBeenCalled();
});

test('two computers edit one snippet: the second is told, and nothing is overwritten', async () => {
  const row = await createElsewhere('shared');
  const elsewhere = await user.put(`/secured/resources/${row.id}`, update(row, { value: '<p>theirs</p>' }));
  expect(elsewhere.status).toBe(200);
  requests = [];
  const mine = update(row, { value: '<p>mine</p>' });
  expect(await store.dispatch(snippets.editResource(mine))).toEqual({ versionConflict: true });
  expect([syncs(), changed.mock.calls]).toEqual([[], []]);
  expect((await user.get(`/secured/resources/${row.id}`)).data.value).toBe('<p>theirs</p>');

  // Having seen the other text, the user may save.
  const seen = { ...mine, expectedUpdatedAt: elsewhere.data.updatedAt };
  expect(await store.dispatch(snippets.editResource(seen))).toMatchObject({ status: 200 });
  expect(cached('shared')).toBe('<p>mine</p>');
  expect(changed).toHaveBeenCalledOnce();
  // Nor is a sync of the whole library, which may be large, still to come.
  await resourceSyncService.requestSync(user.id, { delayMs: 0 });
  const delta = { fullSnapshot: false };
  expect(bridge.payloadsOf('applyResourceSync')).toMatchObject([delta, delta]);
});

test('after a renaming the old trigger pastes nothing that is remembered of it', async () => {
  const row = await createElsewhere('before');
  const answer = { id: row.id, type: 'text', value: 'old', key: 'before', lastModified: '', updatedAt: '' };
  handlers.rememberExecutedResource({
    userId: user.id,
    key: 'before',
    resource: { ...answer, variableChoices: null },
  });
  await store.dispatch(snippets.editResource(update(row, { key: 'after' })));
  expect(handlers.lookupResourceForExecution(`${user.id}.before`)).toBeNull();
  expect(cached('after')).toBe('<p>before</p>');
});

test('a snippet in the trash stops expanding at once, and one that could not be deleted goes on', async () => {
  const row = await create('gone');
  trouble = (request) => (request.startsWith('DELETE') ? { status: 503 } : undefined);
  expect(await store.dispatch(snippets.deleteResource(row))).toBeUndefined();
  expect(cached('gone')).toBe('<p>gone</p>');

  // The sync is slow, but the trigger must not fire meanwhile.
  trouble = () => undefined;
  const release = hold(({ url }) => url?.includes('/sync') === true);
  const deleted = store.dispatch(snippets.deleteResource(row));
  await expect.poll(() => cached('gone')).toBeUndefined();
  expect(changed).not.toHaveBeenCalled();
  release();
  await deleted;
  expect(changed).toHaveBeenCalledOnce();

  await store.dispatch(snippets.getDeletedResourcesData({ destroy_time: true, orderBy: 'destroyTime' }));
  expect(store.getState().resourcesReducer.deletedResources).toMatchObject({
    data: { data: [{ key: 'gone' }] },
  });
  await store.dispatch(snippets.restoreResource(row));
  expect(cached('gone')).toBe('<p>gone</p>');
  await store.dispatch(snippets.deleteResource(row));
  const emptied = await store.dispatch(snippets.deleteMultipleResourcesPermanently(null, true));
  expect(emptied?.data.data).toEqual({ deleted: 1 });
});

test('the library grows by pages, and an answer to an earlier search is not among them', async () => {
  for (const key of ['aa', 'ab', 'ac']) await createElsewhere(key);
  const load = (query: object) =>
    store.dispatch(
      snippets.getResourcesData({ pageSize: 2, orderBy: 'key', orderDirection: 'asc', ...query }),
    );
  const keys = () => store.getState().resourcesReducer.resourcesData.map(({ key }) => key);
  await load({ page: 0 });
  // A snippet made elsewhere moves the pages by one.
  await createElsewhere('a0');
  await load({ page: 1 });
  expect(keys()).toEqual(['aa', 'ab', 'ac']);

  store.dispatch(snippets.resetResources());
  const release = hold(({ params }) => params?.q === 'hello');
  const slow = load({ q: 'hello' });
  store.dispatch(snippets.resetResources());
  await load({ q: 'ac' });
  release();
  expect((await slow)?.data.data).toMatchObject([{ key: 'hello' }]);
  expect(keys()).toEqual(['ac']);
  expect(store.getState().resourcesReducer.resourcesLoading).toBe(false);
});

test('a form shows the snippet that was opened last', async () => {
  const [one, other] = [await createElsewhere('one'), await createElsewhere('other')];
  trouble = (request) => (request.endsWith(`/${one.id}`) ? { delayMs: 100 } : undefined);
  await Promise.all([one, other].map((row) => store.dispatch(snippets.getResourceData(row))));
  expect(store.getState().resourcesReducer.resourceData).toMatchObject({ key: 'other' });
});

test('folders: made, filled, renamed, thrown away and brought back', async () => {
  const row = await createElsewhere('filed');
  const made = await store.dispatch(folders.addResourceFolder({ user_id: user.id, name: 'Büro' }));
  const { id } = made!.data.data;
  expect(store.getState().snackbarReducer.message).toBe('Folder added successfully.');
  await store.dispatch(snippets.editBulkResourceToFolder({ added: [row.id] }, id));
  await store.dispatch(snippets.getParticularFolderResourcesData({ folderId: id }));
  await store.dispatch(folders.editResourceFolder({ id, user_id: user.id, name: 'Office' }));
  expect(store.getState().resourcesReducer.particularFolderResources).toMatchObject([{ key: 'filed' }]);

  const counts = async () => {
    await store.dispatch(folders.getResourceFoldersCount({ userId: user.id }));
    await store.dispatch(folders.getDeletedResourceFoldersCount({ userId: user.id, destroy_time: true }));
    const { resourceFoldersCount, deletedResourceFoldersCount } = store.getState().resourceFoldersReducer;
    return [resourceFoldersCount, deletedResourceFoldersCount];
  };
  expect(await counts()).toEqual([1, 0]);
  await store.dispatch(folders.deleteResourceFolder(id));
  expect(await counts()).toEqual([0, 1]);
  await store.dispatch(folders.restoreFolderResource(id));
  await store.dispatch(folders.deleteResourceFolder(id));
  await store.dispatch(folders.deleteMultipleResourceFoldersPermanently([id]));
  expect(await counts()).toEqual([0, 0]);
});

test('a failed list keeps what is shown, and a quiet count shows no loading', async () => {
  const { dispatch, getState } = store;
  await dispatch(folders.addResourceFolder({ user_id: user.id, name: 'Kept' }));
  await dispatch(folders.getTableResourceFolders({ page: 0, pageSize: 10 }));
  trouble = () => ({ status: 503 });
  expect(await dispatch(folders.getTableResourceFolders({ page: 0, pageSize: 10 }))).toBeUndefined();
  expect(getState().resourceFoldersReducer).toMatchObject({
    tableResourceFolders: { data: { data: [{ name: 'Kept' }] }, headers: { 'x-total-count': '1' } },
    tableResourceFoldersLoader: false,
  });
  trouble = () => undefined;
  const count = dispatch(snippets.getResourcesCount({ userId: user.id, noLoader: true }));
  expect(getState().resourcesReducer.resourcesCountLoader).toBe(false);
  await count;
  // The starter snippets.
  expect(getState().resourcesReducer.resourcesCount).toBe(2);
});

test('the library as a file', async () => {
  await createElsewhere('csv');
  const reply = await store.dispatch(snippets.exportResources());
  expect(reply?.data).toMatch(/^Prefix,Key,Name[\s\S]*;,csv,Snippet csv/);
});
