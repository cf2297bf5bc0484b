import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { openSettingsStore, type SettingsStore } from '#main/settingsStore.ts';
import type { ExecutedResourceEntry, Id, ResourceSyncBatch, SyncedRow } from '#shared/records.ts';
import { cacheHandlers } from './cacheHandlers.ts';
import { resourceCache } from './resourceCache.ts';

let folder: string;
let settings: SettingsStore;
let handlers: ReturnType<typeof cacheHandlers>;
const startPhraseMiner = vi.fn();
const libraryCleared = vi.fn();

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'cache-'));
  settings = openSettingsStore(folder);
  startPhraseMiner.mockReset();
  libraryCleared.mockReset();
  handlers = cacheHandlers({ userDataFolder: folder, settings, startPhraseMiner, libraryCleared });
  handlers.initResourceCacheForUser({ userId: 1 });
});

afterEach(() => {
  resourceCache.close();
  rmSync(folder, { recursive: true, force: true });
});

const sync = (updated: SyncedRow[], more: Record<string, unknown> = {}, userId: Id = 1) =>
  handlers.applyResourceSync({
    userId,
    updated,
    deletedIds: [],
    serverTime: 'now',
    ...more,
  } as unknown as ResourceSyncBatch);
const choices = [{ name: 'size', options: [] }];

describe('one account’s snippets never reach another’s library', () => {
  test('what arrives after the sign-out is refused', () => {
    sync([{ id: 1, key: 'a' }]);
    expect(handlers.clearResourceCache()).toEqual({ ok: true });
    expect(() => sync([{ id: 1, key: 'a' }])).toThrow();
    handlers.touchCachedResourceUsage(1);
    expect(handlers.initResourceCacheForUser({ userId: 2 })).toEqual({
      ok: true,
      hasAny: false,
      lastSyncTime: null,
    });
    expect(resourceCache.usageCounts().size).toBe(0);
  });

  test('a sign-out clears also the library that this run has not opened', () => {
    sync([{ id: 1, key: 'secretword' }]);
    resourceCache.close();
    libraryCleared.mockImplementation(() => expect(resourceCache.getAllResources()).toEqual([]));
    handlers.clearResourceCache();
    expect(libraryCleared).toHaveBeenCalledOnce();
    expect(readFileSync(join(folder, 'resources.sqlite')).includes('secretword')).toBe(false);
    expect(handlers.initResourceCacheForUser({ userId: 1 }).hasAny).toBe(false);
  });

  test('a server’s answer that comes after the sign-out is not kept', () => {
    handlers.clearResourceCache();
    const resource = { id: 9, key: 'late', value: 'v' } as ExecutedResourceEntry;
    handlers.rememberExecutedResource({ userId: 1, key: 'late', resource });
    expect(settings.get('1')).toBeUndefined();
  });

  test('what arrives when somebody else has signed in is refused, too', () => {
    handlers.initResourceCacheForUser({ userId: '2' });
    expect(() => sync([{ id: 1, key: 'a' }])).toThrow('another user');
    expect(handlers.resourceCacheHasAny()).toBe(false);
    expect(sync([{ id: 2, key: 'b' }], {}, 2).totalAfter).toBe(1);
  });
});

test('what the server has lost is kept until all of it is back, not its text alone', () => {
  const email = 'ann@example.org';
  const lost = {
    id: 1,
    key: 'a',
    prefix: ';',
    name: 'New',
    value: 'x',
    type: 'text',
    variableChoices: choices,
  };
  const held = { ...lost, tabSize: null, updatedAt: 'later', resource_folders_ids: [4] };
  sync([lost], { history: '1-a.9' });
  handlers.keepLostSnippets({ email, ids: [1] });
  // Still the library of before.
  expect(handlers.countKeptSnippets({ email })).toBe(1);
  for (const older of [{ name: 'Old' }, { prefix: null }, { variableChoices: null }, { value: 'y' }]) {
    sync([{ ...held, ...older }], { history: '2-b.1' });
    expect(handlers.countKeptSnippets({ email }), JSON.stringify(older)).toBe(1);
  }
  sync([{ ...held, id: 7 }], { history: '2-b.2' });
  expect(handlers.countKeptSnippets({ email })).toBe(0);
});

describe('opening', () => {
  test('starts the phrase miner on a file of the user; its failure does no harm', () => {
    expect(startPhraseMiner).toHaveBeenCalledWith(join(folder, 'phrase-miner-1.json'));
    startPhraseMiner.mockImplementation(() => {
      throw new Error('miner');
    });
    expect(handlers.initResourceCacheForUser({ userId: 'ab_C-9' }).ok).toBe(true);
  });

  test.each(['../../etc', 'a/b', '1.2', '', 'ü', null, undefined, {}])('refuses the user id %o', (userId) => {
    expect(() => handlers.initResourceCacheForUser({ userId: userId as Id })).toThrow('not a user id');
    expect(startPhraseMiner).toHaveBeenCalledTimes(1);
  });

  test.each([
    'CREATE TABLE resources (url TEXT, size INTEGER)',
    'CREATE TABLE resources (id INTEGER PRIMARY KEY, key TEXT, name TEXT, value TEXT, owner TEXT NOT NULL)',
    'CREATE TABLE meta (version INTEGER)',
  ])('another program’s file makes room for ours: %s', (sql) => {
    resourceCache.close();
    rmSync(join(folder, 'resources.sqlite'));
    const foreign = new Database(join(folder, 'resources.sqlite'));
    foreign.exec(sql);
    foreign.close();
    expect(handlers.initResourceCacheForUser({ userId: 1 })).toMatchObject({ ok: true, hasAny: false });
    expect(readdirSync(folder).some((name) => name.startsWith('resources.corrupt.'))).toBe(true);
    expect(statSync(join(folder, 'resources.sqlite')).mode & 0o777).toBe(0o600);
  });

  test('a damaged file costs no request: a new one is open at once', () => {
    sync([{ id: 1, key: 'a' }]);
    resourceCache.close();
    writeFileSync(join(folder, 'resources.sqlite'), 'no database, '.repeat(500));
    expect(handlers.initResourceCacheForUser({ userId: 1 })).toMatchObject({
      hasAny: false,
      lastSyncTime: null,
    });
    expect(readdirSync(folder).some((name) => name.startsWith('resources.corrupt.'))).toBe(true);
    expect(sync([{ id: 1, key: 'a' }]).totalAfter).toBe(1);
  });
});

test('payloads are taken as pages send them', async () => {
  const many = Array.from({ length: 120 }, (_, at) => ({ id: at + 1, key: `k${at + 1}`, name: 'word' }));
  sync([...many, { id: -1, key: 'demo' }]);
  expect(sync([], { deletedIds: [3, '4', 'x', null], serverTime: undefined }).deleted).toBe(2);
  expect(handlers.getResourceCacheSyncTime()).toMatch(/^\d{4}-\d\d-\d\dT[\d:]{8}\.\d{3}Z$/);
  expect(sync(undefined as never, { deletedIds: undefined })).toMatchObject({ inserted: 0, deleted: 0 });
  expect(() => handlers.applyResourceSync(undefined as never)).toThrow();

  expect(handlers.deleteCachedResource({ id: 'letters' })).toEqual({ ok: false, removed: 0 });
  expect(handlers.deleteCachedResource({ id: '12' })).toEqual({ ok: true, removed: 1 });
  expect(handlers.deleteCachedResource(undefined as never)).toEqual({ ok: false, removed: 0 });

  const found = (limit: unknown) => handlers.searchCachedResources({ q: 'word', limit } as never).length;
  expect([undefined, 0, 'x', 500, -3, 20].map(found)).toEqual([8, 8, 8, 100, 1, 20]);
  expect(handlers.searchCachedResources(undefined as never)).toHaveLength(8);

  expect(handlers.getAllCachedResources(undefined)).toHaveLength(118);
  const triggerKeys = await handlers.listCachedTriggerKeys(undefined);
  expect(triggerKeys).toHaveLength(117);
  expect(triggerKeys[0]).toEqual({ id: 1, key: 'k1', prefix: null });
  expect(handlers.getCachedResourceByKey({} as never)).toBeNull();

  expect(handlers.touchCachedResourceUsage('5')).toEqual({ ok: true });
  expect(resourceCache.usageCounts()).toEqual(new Map([[5, 1]]));
});

test('texts that are too long for a page keep nothing else from it', () => {
  const long = 'x'.repeat(6_000_000);
  const row = (id: number, value: string, userId: number) => ({
    id,
    key: `k${id}`,
    name: 'word',
    value,
    userId,
  });
  sync([row(1, long, 2), row(2, long, 2), row(3, 'short', 1), row(4, 'x'.repeat(11_000_000), 2)]);
  const found = handlers.searchCachedResources({ q: '', limit: 100 });
  expect(found.map(({ id }) => id)).toEqual([3, 2]);
  const idsOf = (payload: { after: number; owner?: Id }) =>
    handlers.getAllCachedResources(payload).map(({ id }) => id);
  expect([idsOf({ after: 0 }), idsOf({ after: 0, owner: '1' })]).toEqual([[1], [3]]);
});

describe('looking a trigger up', () => {
  const answer = { id: 9, key: 'one', value: 'from the server' } as ExecutedResourceEntry;
  const lookup = (trigger: unknown) => handlers.lookupResourceForExecution(trigger as string);

  beforeEach(() => {
    sync([
      { id: 1, key: 'one', value: 'v1', type: 'text', updatedAt: 'u1' },
      { id: 2, key: 'two', name: 'mine', updatedAt: 'u2' },
      { id: 3, key: 'two', name: 'ours', teamId: 7, teamName: 'Ops', variableChoices: choices },
      { id: 4, key: 'e.g', value: 'for example', variableChoices: choices },
      { id: 5, key: 'constructor', value: 'c' },
      { id: 6, key: 'hi' },
      { id: 7, key: 'up' },
      { id: 8, key: 'Up' },
      { id: -1, key: 'demo', value: 'd', type: 'text' },
    ]);
  });

  test('for an expansion: demo, several, the server’s last answer, the cached row', () => {
    handlers.rememberExecutedResource({ userId: 1, key: 'one', resource: answer });
    handlers.rememberExecutedResource({ userId: 1, key: 'two', resource: answer });
    handlers.rememberExecutedResource({ userId: 1, key: '__proto__', resource: answer });
    expect(lookup('x.demo')).toEqual({ id: -1, key: 'demo', value: 'd', type: 'text', updatedAt: '' });
    expect(lookup('1.two')).toMatchObject({
      ambiguous: true,
      key: 'two',
      resources: [
        { id: 2, team: false, teamName: '-', lastModified: 'u2', variableChoices: null },
        { id: 3, team: true, teamName: 'Ops', variableChoices: choices },
      ],
    });
    expect(lookup('1.one')).toEqual(answer);
    expect(lookup('1.__proto__')).toEqual(answer);
    expect(lookup('2.one')).toEqual({ id: 1, key: 'one', value: 'v1', type: 'text', updatedAt: 'u1' });
    expect(lookup('1.e.g')).toMatchObject({ id: 4, variableChoices: choices });
    expect(lookup('1.constructor')).toMatchObject({ id: 5, value: 'c' });
    expect([lookup('1.none'), lookup('none'), lookup(''), lookup(7)]).toEqual([null, null, null, null]);
  });

  test('forgotten answers are gone, others stay', () => {
    for (const key of ['one', 'e.g', 'hi']) {
      handlers.rememberExecutedResource({ userId: 1, key, resource: answer });
    }
    handlers.forgetExecutedResource('1.e.g');
    expect([lookup('1.one'), lookup('1.e.g')]).toEqual([answer, expect.objectContaining({ id: 4 })]);
    handlers.forgetExecutedResourcesOfUser(1);
    handlers.forgetExecutedResourcesOfUser('unknown');
    expect(lookup('1.hi')).toMatchObject({ id: 6 });
    expect(openSettingsStore(folder).get('1')).toBeUndefined();
  });

  test('without the server: only for the owner, in lower case if need be', () => {
    const offline = (key: string, userId: Id = '1') => handlers.lookupResourceOffline({ userId, key });
    expect(offline('one')).toEqual({
      id: 1,
      key: 'one',
      value: 'v1',
      type: 'text',
      lastModified: 'u1',
      updatedAt: 'u1',
      variableChoices: null,
    });
    expect([offline('one', 2), offline(''), offline('demo')]).toEqual([null, null, null]);
    expect(handlers.lookupResourceOffline(undefined as never)).toBeNull();
    expect([offline('Hi'), offline('Up')]).toMatchObject([{ id: 6 }, { id: 8 }]);
    expect(offline('TWO')).toMatchObject({ ambiguous: true, key: 'two' });
    const rows = [1, 2].map((id) => ({ id, key: 'two', prefix: id === 1 ? ';' : ',', value: 'v' }));
    sync(rows);
    expect([offline(';two'), offline(',TWO'), offline('/two')]).toMatchObject([{ id: 1 }, { id: 2 }, null]);
  });
});

test('the library is listed as its screen asks for it', () => {
  const text = { type: 'text', prefix: ';' };
  sync([
    { id: 1, key: 'sig', name: 'Signature', ...text },
    { id: 2, key: 'a_b', name: '100% sure', type: 'code' },
    { id: 3, key: 'bye', name: 'bye', ...text },
    { id: 4, key: 'team', name: 'Of a team', ...text, teamId: 8 },
    { id: 5, key: 'firm', name: 'Of the company', ...text, teamId: 9, companyId: 2 },
    { id: -1, key: 'demo', ...text },
  ]);
  const list = (query: object) => {
    const { rows, total } = handlers.listCachedResources({
      whose: 'own',
      page: 0,
      pageSize: 50,
      ...query,
    } as never);
    return [rows.map(({ id }) => id).join(' '), total];
  };
  expect(list({})).toEqual(['3 2 1', 3]);
  expect(list({ page: 1, pageSize: 2 })).toEqual(['1', 3]);
  expect(list({ orderBy: 'name', orderDirection: 'asc' })).toEqual(['2 3 1', 3]);
  expect(list({ orderBy: 'id; DROP TABLE resources' })).toEqual(['3 2 1', 3]);
  expect(list({ type: 'code,terminal' })).toEqual(['2', 1]);
  expect(['%', 'A_B', ';sig', 'none'].map((q) => list({ q })[0])).toEqual(['2', '2', '1', '']);
  expect([list({ whose: 'teams' })[0], list({ whose: 'company' })[0]]).toEqual(['4', '5']);
  expect(list({ whose: 'teams', teamId: 9 })).toEqual(['', 0]);
});

test('a snippet that was just saved is there before the next sync, unless a newer one has come', () => {
  const put = (value: string, updatedAt: string, userId = 1) =>
    handlers.putCachedResource({ userId, row: { id: 1, key: 'a', value, updatedAt } });
  sync([{ id: 1, key: 'a', value: 'first', updatedAt: '2026-01-01' }], { serverTime: 'then' });
  put('saved', '2026-01-03');
  put('late', '2026-01-02');
  expect(() => put('another’s', '2026-01-04', 2)).toThrow();
  expect([resourceCache.getResource(1)?.value, handlers.getResourceCacheSyncTime()]).toEqual([
    'saved',
    'then',
  ]);
});
