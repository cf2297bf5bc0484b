import { mkdtempSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { SyncedRow } from '#shared/records.ts';
import { resourceCache as cache, resourceCacheEvents } from './resourceCache.ts';

const DAY = 24 * 60 * 60 * 1000;
const NOW = '2026-12-22T12:00:00.000Z';

let folder: string;
let changes: number;
const count = () => {
  changes += 1;
};

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(NOW) });
  folder = mkdtempSync(join(tmpdir(), 'cache-'));
  changes = 0;
  resourceCacheEvents.on('cache-changed', count);
  cache.init(folder, 1);
});

afterEach(() => {
  resourceCacheEvents.off('cache-changed', count);
  cache.close();
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

const file = () => join(folder, 'resources.sqlite');
const sync = (updated: SyncedRow[], more: { deletedIds?: number[]; full?: boolean; time?: string } = {}) =>
  cache.applySync({
    updated,
    deletedIds: more.deletedIds ?? [],
    serverTime: more.time ?? NOW,
    fullSnapshot: more.full ?? false,
  });
const rows = (...keys: string[]): SyncedRow[] => keys.map((key, at) => ({ id: at + 1, key, name: key }));
const ids = () => cache.getAllResources().map(({ id }) => id);
const found = (typed: string, limit?: number) => cache.searchLibrary(typed, limit).map(({ id }) => id);
const edit = (sql: string) => {
  cache.close();
  const db = new Database(file()).unsafeMode();
  db.exec(sql);
  db.close();
};

describe('whose snippets they are', () => {
  test('another user finds nothing of the previous one', () => {
    sync(rows('secretword'));
    cache.touchUsage(1);
    changes = 0;
    cache.init(folder, '2');
    expect(changes).toBe(1);
    expect(cache.hasAny()).toBe(false);
    expect(cache.getLastSyncTime()).toBeNull();
    expect(cache.usageCounts().size).toBe(0);
    cache.init(folder, 1);
    expect(cache.hasAny()).toBe(false);
    cache.close();
    expect(readFileSync(file()).includes('secretword')).toBe(false);
  });

  test('the same user finds them again, also when the id comes as a text', () => {
    sync(rows('a'));
    cache.init(folder, '1');
    expect(ids()).toEqual([1]);
    expect(cache.getCurrentUserId()).toBe('1');
  });

  test('a file without an owner goes to whoever opens it', () => {
    sync(rows('a'));
    edit("DELETE FROM meta WHERE key = 'owner_user_id'");
    cache.init(folder, 3);
    expect(ids()).toEqual([1]);
    cache.init(folder, 4);
    expect(ids()).toEqual([]);
  });
});

describe('applying a sync', () => {
  test('a full snapshot leaves exactly its rows, and the counts of uses', () => {
    sync(rows('a', 'b', 'c'));
    cache.touchUsage(2);
    expect(sync(rows('a2'), { full: true, deletedIds: [1] })).toEqual({
      inserted: 1,
      updated: 0,
      deleted: 0,
      totalAfter: 1,
    });
    expect(cache.getResourceByKey('a2')?.id).toBe(1);
    expect(sync([], { full: true, time: 'later' }).totalAfter).toBe(0);
    expect(cache.getLastSyncTime()).toBe('later');
    expect(cache.usageCounts()).toEqual(new Map([[2, 1]]));
  });

  test('a delta replaces, adds and removes', () => {
    sync(rows('a', 'b'));
    const result = sync(
      [
        { id: 2, key: 'b2' },
        { id: 3, key: 'c' },
      ],
      { deletedIds: [1, 99] },
    );
    expect(result).toEqual({ inserted: 2, updated: 0, deleted: 1, totalAfter: 2 });
    expect(cache.getAllResources().map(({ key }) => key)).toEqual(['b2', 'c']);
  });

  test('a batch that fails changes nothing', () => {
    sync(rows('a'), { time: 'first' });
    changes = 0;
    expect(() =>
      sync([{ id: 2, key: 'b' }, { key: 'without an id' }], { full: true, time: 'second' }),
    ).toThrow();
    expect([ids(), cache.getLastSyncTime(), changes]).toEqual([[1], 'first', 0]);
  });

  test('tells of changes, even when a listener fails', () => {
    const faulty = () => {
      throw new Error('listener');
    };
    resourceCacheEvents.prependListener('cache-changed', faulty);
    expect(sync(rows('a')).totalAfter).toBe(1);
    resourceCacheEvents.off('cache-changed', faulty);
    changes = 0;
    sync([]);
    expect(changes).toBe(1);
    expect([cache.deleteById(99), changes]).toEqual([0, 1]);
    expect([cache.deleteById(1), changes]).toEqual([1, 2]);
    cache.clear();
    expect(changes).toBe(2);
  });
});

describe('searching', () => {
  test.each([
    ['елка', 'Новогодняя ёлка'],
    ['ёлка', 'елка'],
    ['lodz', 'Łódź'],
    ['ŁÓDŹ', 'lodz'],
    ['文档', '新文档模板'],
    ['東京', '私は東京に住む'],
    ['grus', 'Viele Grüsse'],
    ['strasse', 'Straße'],
    ['Straße', 'strasse'],
  ])('%s finds %s', (typed, text) => {
    sync([
      { id: 1, key: 'a', value: text },
      { id: 2, key: 'b', value: '档文 docs 京東' },
    ]);
    expect(found(typed)).toEqual([1]);
  });

  test('a word that hundreds of snippets have finds triggers first, then names, then texts', () => {
    const many = Array.from({ length: 700 }, (_, at) => ({ id: at + 10, key: `x${at}`, value: 'mail' }));
    sync([...many, { id: 800, key: 'y', name: 'mail', value: 'z' }, { id: 801, key: 'mails', value: 'z' }]);
    expect(found('mail', 3)).toEqual([801, 800, 10]);
  });

  test.each([
    ['Late ret', [1]],
    ['ret late', []],
    ['cafe', [2]],
    ['CAFE\u0301', [2]],
    ['e-mail', [3]],
    ['"OR" (', []],
    ['?!', []],
    ['हिन्दी', [4]],
    ['हिन्', [4]],
    ['İstan', [5]],
    ['istanbul', [5]],
  ])('%s', (typed, expected) => {
    sync([
      { id: 1, key: 'lr', value: '<p>Sorry for the late return</p>' },
      { id: 2, key: 'c', name: 'Café' },
      { id: 3, key: 'm', value: 'my e mailbox' },
      { id: 4, key: 'h', value: 'हिन्दी में' },
      { id: 5, key: 'i', value: 'İstanbul' },
      { id: 6, key: 'x', value: 'न हि द' },
      { id: -1, key: 'late', value: 'late return of the demo' },
    ]);
    expect(found(typed)).toEqual(expected);
  });

  test('a hit in the key comes before one in the name or the text; equals by their uses', () => {
    const other = { key: 'k', name: 'n', value: 'v' };
    sync([
      { id: 1, ...other, value: 'tea' },
      { id: 2, ...other, name: 'tea' },
      { id: 3, ...other, key: 'tea' },
      { id: 4, ...other, value: 'tea' },
      ...Array.from({ length: 20 }, (_, at) => ({ id: at + 10, ...other })),
    ]);
    cache.touchUsage(4);
    expect(found('te')).toEqual([3, 2, 4, 1]);
    expect(found('tea', 1)).toEqual([3]);
  });

  test('without a word: what was used last', () => {
    sync([
      { id: 1, key: 'a', updatedAt: '2026-01-01' },
      { id: 2, key: 'b', updatedAt: '2026-01-02' },
      { id: 3, key: 'c' },
      { id: 4, key: 'd' },
      { id: -1, key: 'demo' },
    ]);
    cache.touchUsage(3);
    cache.touchUsage(3);
    vi.advanceTimersByTime(60_000);
    cache.touchUsage(4);
    expect(found('  ')).toEqual([4, 3, 2, 1]);
  });

  test('follows each change, and forgets deleted words on disk too', async () => {
    sync(rows('alpha', 'beta', 'gamma'));
    sync([{ id: 1, key: 'a', value: 'secretword' }], { deletedIds: [2] });
    expect([found('alpha'), found('beta'), found('secretword'), found('gamma')]).toEqual([[], [], [1], [3]]);
    cache.deleteById(1);
    expect(found('secretword')).toEqual([]);
    vi.advanceTimersByTime(10 * 60_000);
    await vi.waitFor(() => expect(readFileSync(file()).includes('ecretword')).toBe(false), 5000);
  });

  test('a large library is indexed beside the keys, also over a restart and while it changes', async () => {
    const many = Array.from({ length: 3000 }, (_, at) => ({ id: at + 1, key: `k${at + 1}`, value: 'word' }));
    sync(many, { full: true });
    vi.advanceTimersByTime(1000);
    cache.init(folder, 1);
    sync(
      [
        { id: 1, key: 'first' },
        { id: 3000, key: 'last' },
      ],
      { deletedIds: [2, 2999] },
    );
    await vi.waitFor(() => expect(found('word', 5000)).toHaveLength(2996), 5000);
    expect([found('first'), found('last'), found('k2998'), found('k1500')]).toEqual([
      [1],
      [3000],
      [2998],
      [1500],
    ]);
    expect([found('k2', 1), found('k2999')]).toEqual([[20], []]);
  });
});

test('a key that several snippets share has no single one; the demo row only stands in', () => {
  sync([
    { id: 3, key: 'two' },
    { id: 2, key: 'two' },
    { id: -1, key: 'two' },
    { id: -1, key: 'demo' },
    { id: 4, key: 'one' },
  ]);
  expect(cache.getResourcesByKey('two').map(({ id }) => id)).toEqual([2, 3]);
  expect(cache.getResourceByKey('two')).toBeNull();
  expect(cache.getResourceByKey('One')).toBeNull();
  expect(cache.getResourceByKey('one')?.id).toBe(4);
  expect(cache.getResourceByKey('demo')?.id).toBe(-1);
  expect(cache.getDemoResourceByKey('one')).toBeNull();
  cache.init(folder, 1);
  expect(cache.getDemoResourceByKey('demo')).toBeNull();
});

test('uses are counted by id, or by key when there is no id; never for the demo', () => {
  sync([
    { id: 5, key: 'five' },
    { id: -1, key: 'demo' },
  ]);
  cache.touchUsage(-1);
  cache.touchUsage(Number.NaN);
  cache.touchUsageForExecution('5', 'other');
  cache.touchUsageForExecution(null, 'five');
  cache.touchUsageForExecution(undefined, 'demo');
  cache.touchUsageForExecution('x', 'unknown');
  cache.touchUsageForExecution('', null);
  expect(cache.usageCounts()).toEqual(new Map([[5, 2]]));
});

test('shared snippets go 30 days after the last sync; the user’s own stay', () => {
  const shared = [
    { id: 1, key: 'own' },
    { id: 2, key: 'team', teamId: 7 },
    { id: 3, key: 'firm', companyId: 8 },
  ];
  sync(shared);
  vi.setSystemTime(Date.parse(NOW) + 30 * DAY - 1);
  cache.init(folder, 1);
  expect(ids()).toEqual([1, 2, 3]);
  changes = 0;
  vi.advanceTimersByTime(60 * 60 * 1000);
  expect([ids(), changes, found('team')]).toEqual([[1], 1, []]);
  // The next sync asks for all: the server sends nothing twice.
  expect(cache.getLastSyncTime()).toBeNull();
  sync(shared, { time: 'no time' });
  cache.init(folder, 1);
  expect(ids()).toEqual([1, 2, 3]);
});

test('a closed cache answers nothing and takes nothing', () => {
  sync(rows('a'));
  cache.close();
  expect(() => sync(rows('b'))).toThrow('DB not initialised');
  expect([cache.deleteById(1), ids(), found('a'), cache.hasAny(), cache.getLastSyncTime()]).toEqual([
    0,
    [],
    [],
    false,
    null,
  ]);
  expect([cache.getCurrentUserId(), cache.getResourceByKey('a'), cache.usageCounts().size]).toEqual([
    null,
    null,
    0,
  ]);
});

test.each([
  ['variable_choices', null],
  ['aliases', NOW],
])('an old file gets its missing column %s', (column, cursor) => {
  sync(rows('a'));
  edit(`ALTER TABLE resources DROP COLUMN ${column}`);
  cache.init(folder, 1);
  expect([ids(), cache.getLastSyncTime()]).toEqual([[1], cursor]);
  sync([{ id: 1, key: 'a', variableChoices: [{ name: 'n', options: [] }], aliases: ['x'] }]);
  expect(cache.getResourceByKey('a')).toMatchObject({ aliases: ['x'], variableChoices: [{ name: 'n' }] });
});

describe('a damaged file', () => {
  const kept = () => readdirSync(folder).filter((name) => name.startsWith('resources.corrupt.'));

  test.each([
    ['no database at all', () => writeFileSync(file(), 'half a file, '.repeat(1000))],
    ['half written', () => truncateSync(file(), 8192)],
  ])('%s: it is set aside, the next opening works', (_, damage) => {
    sync(Array.from({ length: 200 }, (_, at) => ({ id: at + 1, key: `k${at}`, value: 'x'.repeat(400) })));
    cache.close();
    damage();
    expect(() => cache.init(folder, 1)).toThrow();
    expect(kept()).toHaveLength(1);
    cache.init(folder, 1);
    expect([cache.hasAny(), cache.getLastSyncTime()]).toEqual([false, null]);
    expect(sync(rows('a'), { full: true }).totalAfter).toBe(1);
  });

  test('a damaged index is replaced with the whole file at the first search', () => {
    sync(rows('alpha'));
    edit('DELETE FROM resources_fts_data');
    cache.init(folder, 1);
    expect([found('alpha'), kept().length, cache.getLastSyncTime()]).toEqual([[], 1, null]);
    sync(rows('alpha'), { full: true });
    expect(found('alpha')).toEqual([1]);
    cache.clear();
    expect(kept()).toEqual([]);
  });

  test('damage that shows only later costs the rows, but the next sync fills a new file', () => {
    sync(Array.from({ length: 500 }, (_, at) => ({ id: at + 1, key: `k${at}`, value: 'x'.repeat(400) })));
    cache.close();
    const bytes = readFileSync(file());
    // The first pages hold the schema and the owner, so that the file opens well.
    const firstRow = bytes.indexOf('x'.repeat(400));
    bytes.fill(0xff, Math.floor(firstRow / 4096) * 4096, bytes.length - 4096);
    writeFileSync(file(), bytes);
    try {
      cache.init(folder, 1);
    } catch {
      cache.init(folder, 1);
    }
    expect(cache.getAllResources()).toEqual([]);
    expect(kept()).toHaveLength(1);
    expect([cache.getCurrentUserId(), cache.getLastSyncTime()]).toEqual([1, null]);
    expect(sync(rows('a'), { full: true }).totalAfter).toBe(1);
  });
});
