/** Keeps the main process's snippet cache in step with the user's library on the server. */
import type { RequestAnswer } from '#shared/messages.ts';
import { pause } from '#shared/pause.ts';
import type { Id, Resource, ResourceSyncBatch, ResourceSyncResult, SyncedRow } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { timerBag } from '#shared/timerBag.ts';
import { apiClient, type Query, type Wrapped } from '../apiClient.ts';
import { authService } from '../authService.ts';
import { ask, request } from '../bridge.ts';
import { asFailure } from '../requestPolicy.ts';
import { noteServerTime } from '../serverClock.ts';
import { tellAll } from '../tellAll.ts';
import { createActivation } from './activation.ts';
import { recordTutorialOutcome, sendExpansionBeacon } from './beacons.ts';
import { allCachedResources, applyInPieces } from './cachePieces.ts';
import { createDemoSnippet } from './demoSnippet.ts';
import { keepLibraryIfForgotten, keepWhatIsMissing, lastHeardHeaders } from './lostSnippets.ts';
import { createSyncRequests } from './syncRequests.ts';
import { createTeachPrefix } from './teachPrefix.ts';
import { whileItComes } from './whileItComes.ts';

/** The waits before a page is asked for again after the line broke. */
const RETRY_AFTER_MS = [500, 1000, 2000, 5000, 10_000];
/** A server that was away says when it is back; a full disk never does. */
const TAKE_IN_AGAIN_MS = 15_000;

type ServerBatch = Omit<ResourceSyncBatch, 'userId'>;

interface SyncReply extends ServerBatch {
  /** The user sees less than before: even an empty library is to be believed. */
  scopesRestricted?: boolean;
  /** The server knows less than this computer: it was emptied, or has an old backup. */
  forgotten?: boolean;
  /** What was changed until then was known there, and went on purpose. */
  forgottenSince?: string;
  /** More is to come: where the next page begins, in place of a time. */
  next?: string;
  /** Of a page: the ids between which it is complete. */
  after?: number;
  upTo?: number;
}

/** How the last full resync went. */
export interface SyncOutcome {
  ok: boolean;
  reason?: string;
  at: number;
}

type CacheState = Omit<NonNullable<RequestAnswer<'initResourceCacheForUser'>>, 'ok'> & { ok?: true };

const logFailure =
  (what: string) =>
  (error: unknown): void =>
    console.error(`[resourceSyncService] ${what} error:`, error);

const restrictedKey = (userId: Id): string => `zqScopesRestricted:${userId}`;

export const createResourceSyncService = () => {
  const demo = createDemoSnippet();
  const teachPrefix = createTeachPrefix();
  const timers = timerBag();
  const libraryListeners = new Set<(userId: string) => void>();
  let opened: { userId: string; request: Promise<CacheState | undefined> } | null = null;
  let lastSyncOutcome: SyncOutcome | null = null;

  const announceLibrary = (userId: Id): void => {
    void teachPrefix.refreshTeachPrefix(userId);
    tellAll(libraryListeners, String(userId));
  };

  const sendOpen = async (userId: Id): Promise<CacheState | undefined> => {
    const mine = { userId: String(userId), request: request('initResourceCacheForUser', { userId }) };
    opened = mine;
    try {
      return await mine.request;
    } catch (error) {
      // The next sync tries again.
      if (opened === mine) opened = null;
      throw error;
    }
  };

  const openCache = async (userId: Id): Promise<void> => {
    if (opened?.userId === String(userId)) {
      await opened.request.catch(() => undefined);
      return;
    }
    try {
      await sendOpen(userId);
      announceLibrary(userId);
    } catch (error) {
      logFailure('ensureCacheInitialized')(error);
    }
  };

  /** What differs each time stands in headers: for a new address the browser would first ask for permission. */
  const fetchBatch = async (
    query: Query,
    since?: string | null,
    background = false,
  ): Promise<SyncReply | undefined> => {
    const headers = { ...(since && { 'X-Sync-Since': since }), ...(await lastHeardHeaders()) };
    const reply = await whileItComes((options) =>
      apiClient.get<Wrapped<SyncReply | undefined>>(
        '/secured/resources/sync',
        { ...query, pages: true },
        { ...options, headers, background },
      ),
    );
    const batch = reply.data?.data;
    // A later page still has the time of the first one.
    if (batch && batch.after === undefined) noteServerTime(Date.parse(batch.serverTime));
    return batch;
  };

  const fetchNextPage = async (query: Query, since: string): Promise<SyncReply> => {
    for (const waitMs of [...RETRY_AFTER_MS, null]) {
      try {
        const batch = await fetchBatch(query, since, true);
        if (batch) return batch;
      } catch (error) {
        if (waitMs === null || asFailure(error).response) throw error;
      }
      await pause(waitMs ?? 0);
    }
    throw new Error('[resourceSyncService] a page without rows');
  };

  /** An empty library over a filled cache is more likely a fault than the truth. */
  const wouldWipeByMistake = async (batch: SyncReply): Promise<boolean> =>
    batch.fullSnapshot &&
    batch.after === undefined &&
    !batch.updated?.length &&
    batch.scopesRestricted !== true &&
    (await ask('resourceCacheHasAny', undefined, false));

  const takeIn = async (batch: SyncReply, userId: Id): Promise<ResourceSyncResult | null> => {
    // After a sign-out has cleared the cache, a late answer must not fill it for the next account.
    if (authService.isSigningOut()) return null;
    if (batch.forgotten) await keepWhatIsMissing(batch.updated ?? [], batch.forgottenSince);
    const { updated, deletedIds } = demo.rewrite(batch, userId);
    const { fullSnapshot, serverTime, history, next, after, upTo } = batch;
    const unfinished = next !== undefined;
    const result = await applyInPieces(
      {
        userId,
        updated,
        deletedIds,
        fullSnapshot,
        serverTime: next ?? serverTime,
        unfinished,
        ...(history && { history }),
      },
      { ...(after !== undefined && { after }), ...(upTo !== undefined && { upTo }) },
    );
    return result ?? null;
  };

  const apply: typeof takeIn = async (batch, userId) => {
    try {
      return await takeIn(batch, userId);
    } catch (error) {
      timers.after('again', TAKE_IN_AGAIN_MS, () => {
        // Somebody else may use the program by then.
        void requestSync(authService.getUserId(), { delayMs: 0 });
      });
      throw error;
    }
  };

  /** With each page the cache notes how far it has come, so that the next sync goes on from there, whatever happens. */
  const applyAll = async (first: SyncReply, query: Query, userId: Id): Promise<ResourceSyncResult | null> => {
    let result = await apply(first, userId);
    for (let { next } = first; result && next; ) {
      const page = await fetchNextPage(query, next);
      const { inserted } = result;
      result = await apply(page, userId);
      if (result) result.inserted += inserted;
      next = page.next;
    }
    // A page without a cache of its own hears of it, too.
    if (!authService.isSigningOut()) announceLibrary(userId);
    return result;
  };

  const fullResyncNow = async (userId?: Id | null): Promise<ResourceSyncResult | null> => {
    const conclude = (ok: boolean, reason?: string) => {
      lastSyncOutcome = { ok, ...(reason && { reason }), at: Date.now() };
    };
    if (!userId) {
      conclude(false, 'no_user');
      return null;
    }
    try {
      await openCache(userId);
      const query = { userId, scope: 'all', mode: 'inline' };
      const batch = await fetchBatch(query);
      if (!batch) {
        conclude(false, 'empty_response');
        return null;
      }
      if (await wouldWipeByMistake(batch)) {
        console.warn(
          '[resourceSyncService] fullResync: skipped an EMPTY full snapshot over a non-empty local cache',
        );
        conclude(false, 'empty_snapshot_refused');
        return null;
      }
      const result = await applyAll(batch, query, userId);
      conclude(true);
      return result;
    } catch (error) {
      logFailure('fullResync')(error);
      const status = asFailure(error).response?.status;
      conclude(false, status ? `http_${status}` : 'network');
      return null;
    }
  };

  const runSync = async (userId?: Id | null, scope = 'all'): Promise<void> => {
    if (!userId) return;
    try {
      await openCache(userId);
      const since = await request('getResourceCacheSyncTime');
      const query = { userId, scope, mode: 'inline' };
      const batch = await fetchBatch(query, since);
      if (!batch) return;
      if (await wouldWipeByMistake(batch)) {
        console.warn(
          '[resourceSyncService] runSync: skipped an EMPTY full snapshot over a non-empty local cache',
        );
        return;
      }
      const key = restrictedKey(userId);
      const wasRestricted = authService.getLocalStorageItem(key) === 'true';
      const isRestricted = batch.scopesRestricted === true;
      // Rows may be missing that changed long ago: only the whole library makes that good.
      const needsLibrary = wasRestricted && !isRestricted && !batch.fullSnapshot;
      const result = needsLibrary ? await fullResyncNow(userId) : await applyAll(batch, query, userId);
      // Not before, so that a failure is made good by the next sync.
      if (result && wasRestricted !== isRestricted) authService.setLocalStorageItem(key, isRestricted);
    } catch (error) {
      logFailure('runSync')(error);
    }
  };

  const requestSync = createSyncRequests<ResourceSyncResult>(async (userId, fullResync, scope) => {
    if (fullResync) return fullResyncNow(userId);
    await runSync(userId, scope);
    return null;
  });

  return {
    requestSync,
    runSync,
    fullResync: (userId?: Id | null) => requestSync(userId, { fullResync: true, delayMs: 0 }),
    lastSyncOutcome: (): SyncOutcome | null => lastSyncOutcome,

    async initLocalCache(userId: Id): Promise<CacheState> {
      const nothing: CacheState = { hasAny: false, lastSyncTime: null };
      try {
        return (await sendOpen(userId)) ?? nothing;
      } catch (error) {
        logFailure('initLocalCache')(error);
        return nothing;
      }
    },

    async ownedRows(userId?: Id | null): Promise<Resource[]> {
      if (!userId) return [];
      const rows = await allCachedResources(userId);
      const ownerOf = (row: (typeof rows)[number]) => String(row.userId ?? row.user_id ?? '');
      return rows.filter((row) => Number(row.id) !== DEMO_ID && ownerOf(row) === String(userId));
    },

    /** Ahead of the sync that brings it too: whoever has saved a snippet tries it at once. */
    async storeSaved(row: SyncedRow, history?: string): Promise<void> {
      const userId = authService.getUserId();
      if (!userId || authService.isSigningOut()) return;
      await ask('putCachedResource', { userId, row, ...(history && { history }) });
    },

    async removeFromLocalCache(id?: Id | null): Promise<void> {
      if (id) await request('deleteCachedResource', { id }).catch(logFailure('removeFromLocalCache'));
    },

    /** Leaves nothing of the user in the main process; each step runs whatever came of the one before. */
    async clearLocalCache({ onPurpose = false } = {}): Promise<void> {
      await ask('disarmTutorialDemo');
      const isSafe = onPurpose || (await keepLibraryIfForgotten());
      // On a full disk the last copy stays where it is.
      if (isSafe) await request('clearResourceCache').catch(logFailure('clearLocalCache'));
      await request('clearStoredResultHistory').catch(logFailure('clearResultHistory'));
    },

    subscribeLibrary(listener: (userId: string) => void): () => void {
      libraryListeners.add(listener);
      return () => libraryListeners.delete(listener);
    },

    async recordExpansionSuccess(
      chars: unknown,
      options?: { demo?: boolean; demoPart?: string | null },
    ): Promise<void> {
      if (demo.isTryoutPending()) {
        demo.setTryoutPending(false);
        void requestSync(authService.getUserId(), { delayMs: 0 });
      }
      await sendExpansionBeacon(chars, options);
    },
    recordTutorialOutcome,

    ...teachPrefix,
    ...createActivation({ requestSync, openCache, demo }),
  };
};

export const resourceSyncService = createResourceSyncService();
