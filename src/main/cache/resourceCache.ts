import { EventEmitter } from 'node:events';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { logger } from '#main/log.ts';
import type { Steps } from '#main/triggers/slices.ts';
import type { CachedListQuery, Id, Resource, ResourceSyncResult, SyncedRow } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { timerBag } from '#shared/timerBag.ts';
import { isDamage, removeSetAside, setAside } from './damage.ts';
import { type Library, type LibraryChanges, type LibraryNews, openLibrary } from './library.ts';
import { isSameRun } from './serverHistory.ts';
import { createTidying } from './tidying.ts';

const EVICTION_EVERY_MS = 60 * 60 * 1000;
const SHARED_ROWS_MAX_AGE_MS = 30 * 24 * 60 * 60 * 1000;

type TriggerKey = Pick<Resource, 'id' | 'key' | 'prefix'>;

/** A page takes them in one by one; reading and sending them holds up no key. */
const ROWS_AN_ANSWER = 250;

const log = logger('resourceCache');
const timers = timerBag();

/** Emits "cache-changed" after the snippets have changed, with what has changed unless that is everything. */
export const resourceCacheEvents = new EventEmitter<{ 'cache-changed': [news?: LibraryNews] }>();

interface OpenCache {
  folder: string;
  userId: Id;
  library: Library;
}

let cache: OpenCache | null = null;

const fileIn = (folder: string) => join(folder, 'resources.sqlite');

const announceChange = (news?: LibraryNews) => {
  tidying.afterChange(!news || news.removed.length > 0);
  try {
    resourceCacheEvents.emit('cache-changed', news);
  } catch (error) {
    log.error('a listener of cache-changed failed:', error);
  }
};

/** The user gets a working, empty cache at once; the next sync fills it, as it has no sync time. */
const replaceDamagedFile = ({ folder, userId }: OpenCache, error: unknown) => {
  log.error('the cache file is damaged:', error);
  resourceCache.close();
  try {
    setAside(fileIn(folder));
    resourceCache.init(folder, userId);
  } catch (failure) {
    log.error('no new cache file could be made:', failure);
  }
};

/** Runs `use` on the open library. A closed or damaged cache answers `otherwise`. */
const onLibrary = <T>(otherwise: T, use: (library: Library) => T): T => {
  if (!cache) return otherwise;
  const used = cache;
  try {
    return use(used.library);
  } catch (error) {
    if (!isDamage(error)) throw error;
    replaceDamagedFile(used, error);
    return otherwise;
  }
};

const tidying = createTidying(() => cache?.library ?? null, onLibrary);

/**
 * A file without an owner belongs to whoever opens it; another owner's rows go before anybody sees them.
 * Answers whether there were any to go.
 */
const takeOver = (library: Library, folder: string, owner: string): boolean => {
  const previous = library.readMeta('owner_user_id');
  if (previous === owner) return false;
  if (previous !== null) {
    try {
      library.wipe();
      removeSetAside(folder);
    } catch (error) {
      log.error('could not wipe the rows of the previous owner - cache closed, not served:', error);
      throw error;
    }
  }
  try {
    library.writeMeta('owner_user_id', owner);
  } catch (error) {
    if (previous !== null || isDamage(error)) throw error;
    log.warn('owner stamp failed - continuing with what is on disk:', error);
  }
  return previous !== null;
};

const evictStaleSharedRows = () => {
  try {
    const removed = onLibrary<number[]>([], (library) => {
      const synced = Date.parse(library.readMeta('last_sync_time') ?? '');
      return Date.now() - synced >= SHARED_ROWS_MAX_AGE_MS ? library.removeSharedRows() : [];
    });
    if (removed.length === 0) return;
    announceChange({ changed: [], removed });
    log.info(`evicted ${removed.length} shared rows: last sync older than 30 days`);
  } catch (error) {
    log.error('stale-shared eviction failed:', error);
  }
};

const countUse = (id: number) => {
  if (!Number.isFinite(id) || id < 0) return;
  try {
    onLibrary(undefined, (library) => library.countUse(id, Date.now()));
    tidying.afterUse();
  } catch {
    // A lost count only changes an order.
  }
};

/** The signed-in user's snippets on this computer: one file, open for one user at a time. */
export const resourceCache = {
  /** Throws when the file can't be used. A damaged one is set aside first, so that a second try succeeds. */
  init(folder: string, userId: Id): void {
    resourceCache.close();
    const file = fileIn(folder);
    let library: Library | undefined;
    let wiped: boolean;
    try {
      library = openLibrary(file);
      wiped = takeOver(library, folder, String(userId));
    } catch (error) {
      library?.close();
      if (isDamage(error)) setAside(file);
      throw error;
    }
    cache = { folder, userId, library };
    evictStaleSharedRows();
    tidying.afterChange(false);
    timers.every('eviction', EVICTION_EVERY_MS, evictStaleSharedRows);
    try {
      onLibrary<unknown>(null, (opened) => opened.removeRows([DEMO_ID]));
    } catch {
      // The next sync removes the demo row as well.
    }
    // The previous owner's triggers must not live on in the matcher.
    if (wiped) announceChange();
  },

  close(): void {
    timers.stopAll();
    tidying.stop();
    const closing = cache;
    cache = null;
    try {
      closing?.library.close();
    } catch (error) {
      log.warn('closing failed:', error);
    }
  },

  applySync(batch: LibraryChanges): ResourceSyncResult {
    if (!cache) throw new Error('[resourceCache] DB not initialised — call init() first');
    const { library, userId } = cache;
    let applied: ReturnType<Library['apply']>;
    try {
      applied = library.apply(batch, String(userId));
    } catch (error) {
      if (isDamage(error)) replaceDamagedFile(cache, error);
      throw error;
    }
    const totalAfter = library.count();
    // A large library comes in pieces. Where all is known already, the triggers needn't be compiled for each.
    if (applied.isNews || batch.updated.length === 0) {
      announceChange({ ...applied, unfinished: batch.unfinished === true });
    }
    const deleted = batch.fullSnapshot ? 0 : applied.removed.length;
    return { inserted: batch.updated.length, updated: 0, deleted, totalAfter };
  },

  /**
   * One snippet as the server has it now; the time of the last sync stays. After a restart the server may have lost
   * what only this library still has, perhaps under the same number: then the next sync brings the row, which asks first.
   */
  putSaved(row: SyncedRow, history?: string): void {
    if (history && !isSameRun(resourceCache.getHistory(), history)) return;
    const known = resourceCache.getResource(Number(row.id));
    const isOutdated = known?.updatedAt && known.updatedAt > String(row.updatedAt ?? '');
    const isAnother = known?.createdAt && known.createdAt !== row.createdAt;
    if (isOutdated || isAnother) return;
    const serverTime = resourceCache.getLastSyncTime() ?? '';
    resourceCache.applySync({ updated: [row], deletedIds: [], serverTime, fullSnapshot: false, history });
  },

  deleteById(id: number): number {
    const removed = onLibrary<number[]>([], (library) => library.removeRows([id]));
    if (removed.length > 0) announceChange({ changed: [], removed });
    return removed.length;
  },

  countSnippets: (): number => onLibrary(0, (library) => library.countOwn()),

  touchUsage: countUse,

  touchUsageForExecution(id: unknown, key: unknown): void {
    const known = typeof id === 'number' || (typeof id === 'string' && id.trim()) ? Number(id) : Number.NaN;
    if (Number.isFinite(known)) countUse(known);
    else countUse(resourceCache.getResourceByKey(String(key ?? ''))?.id ?? DEMO_ID);
  },

  usageCounts(): Map<number, number> {
    try {
      return onLibrary(new Map(), (library) => library.usageCounts());
    } catch (error) {
      log.warn('reading the usage counts failed:', error);
      return new Map();
    }
  },

  /** Without a word in `typed` it finds the snippets used last. */
  searchLibrary(typed: string, limit = 8): Resource[] {
    try {
      return onLibrary([], (library) => library.search(typed, limit));
    } catch (error) {
      log.warn('searchLibrary failed:', error);
      return [];
    }
  },

  listLibrary: (query: CachedListQuery): { rows: Resource[]; total: number } =>
    onLibrary({ rows: [], total: 0 }, (library) => library.list(query)),

  /** The owner's id as it was given to `init`. */
  getCurrentUserId: (): Id | null => cache?.userId ?? null,

  getAllResources: (): Resource[] => onLibrary([], (library) => library.all()),

  /** Some of them by rising id, those after this one; none at the end. */
  resourcesAfter: (id: number, owner: number | null = null): Resource[] =>
    onLibrary<Resource[]>([], (library) => library.pageAfter(id, ROWS_AN_ANSWER, owner)),

  getResource: (id: number): Resource | null => onLibrary(null, (library) => library.withId(id) ?? null),

  /** The same, with a pause after every few rows. A change meanwhile raises "cache-changed", as always. */
  *resourceSteps(): Steps<Resource[]> {
    const all: Resource[] = [];
    for (let last = Number.MIN_SAFE_INTEGER; ; ) {
      const from = last;
      const page = onLibrary<Resource[]>([], (library) => library.pageAfter(from));
      if (page.length === 0) return all;
      for (const row of page) all.push(row);
      last = (page.at(-1) as Resource).id;
      yield;
    }
  },

  /** The next ones by rising id; none at the end. */
  triggerKeysAfter: (id: number): TriggerKey[] =>
    onLibrary<TriggerKey[]>([], (library) => library.triggerKeysAfter(id)),

  *triggerKeySteps(): Steps<TriggerKey[]> {
    const all: TriggerKey[] = [];
    for (let last = 0; ; ) {
      const page = resourceCache.triggerKeysAfter(last);
      if (page.length === 0) return all;
      for (const row of page) all.push(row);
      last = all.at(-1)!.id;
      yield;
    }
  },

  /** All snippets with exactly this key, the tutorial's demo row apart. */
  getResourcesByKey: (key: string): Resource[] =>
    key ? onLibrary([], (library) => library.withKey(key)).filter(({ id }) => id > 0) : [],

  /** The one snippet with this key; null when several share it. */
  getResourceByKey(key: string): Resource | null {
    const found = onLibrary<Resource[]>([], (library) => library.withKey(key));
    const own = found.filter(({ id }) => id > 0);
    if (own.length > 1) return null;
    return own[0] ?? found[0] ?? null;
  },

  getDemoResourceByKey: (key: string): Resource | null =>
    onLibrary<Resource[]>([], (library) => library.withKey(key)).find(({ id }) => id === DEMO_ID) ?? null,

  /** The library as it lies on the disk, also before anybody has opened it in this run. */
  look<T>(folder: string, otherwise: T, use: (library: Library) => T): T {
    if (cache) return onLibrary(otherwise, use);
    if (!existsSync(fileIn(folder))) return otherwise;
    const library = openLibrary(fileIn(folder));
    try {
      return use(library);
    } finally {
      library.close();
    }
  },

  getLastSyncTime: (): string | null => onLibrary(null, (library) => library.readMeta('last_sync_time')),

  /** Whose accounts these are; settings that get lost find it here. */
  noteServer(server: string): void {
    try {
      onLibrary(undefined, (library) => {
        if (library.readMeta('server') !== server) library.writeMeta('server', server);
      });
    } catch (error) {
      log.warn('the server was not noted:', error);
    }
  },

  getHistory: (): string | null => onLibrary(null, (library) => library.readMeta('history')),

  setLastSyncTime: (time: string): void =>
    onLibrary(undefined, (library) => library.writeMeta('last_sync_time', time)),

  /** Forgets everything, the owner too. */
  clear(): void {
    const folder = cache?.folder;
    tidying.stop();
    onLibrary(undefined, (library) => library.wipe());
    if (folder) removeSetAside(folder);
  },

  hasAny: (): boolean => onLibrary(false, (library) => library.hasAny()),
};
