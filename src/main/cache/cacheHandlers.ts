import { join } from 'node:path';
import type { RequestHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import type { SettingsStore } from '#main/settingsStore.ts';
import { runInSlices } from '#main/triggers/slices.ts';
import type { Id } from '#shared/records.ts';
import { isDamage } from './damage.ts';
import { executedAnswersIn } from './executedAnswers.ts';
import { keptSnippetHandlers } from './keptSnippets.ts';
import { resourceCache } from './resourceCache.ts';
import { lookupForExecution, lookupOffline } from './triggerLookups.ts';

const log = logger('resourceCache');

const DEFAULT_RESULTS = 8;
const MAX_RESULTS = 100;
/** More at once would be the end of the page that asks. */
const LETTERS_A_LIST = 10_000_000;

/** The owner of the library while it is cleared for the next user. */
const NOBODY = '';

interface Surroundings {
  userDataFolder: string;
  settings: SettingsStore;
  /** Starts learning the user's phrases in this file. */
  startPhraseMiner?(file: string): void;
  /** Called when the library is gone, for whoever holds copies of its snippets. */
  libraryCleared?(): void;
}

/** A text of a number counts as one; null when it is none. */
const numberOf = (value: unknown): number | null => {
  const number = typeof value === 'string' && !value.trim() ? Number.NaN : Number(value ?? Number.NaN);
  return Number.isFinite(number) ? number : null;
};

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

/** The id becomes part of file names. */
const checkedUserId = (userId: unknown): Id => {
  if (!/^[A-Za-z0-9_-]+$/.test(String(userId ?? ''))) throw new Error('[resourceCache] not a user id');
  return userId as Id;
};

const checkOwner = (userId: unknown): void => {
  const owner = resourceCache.getCurrentUserId();
  if (owner !== null && String(userId) !== String(owner)) {
    throw new Error("[resourceCache] a late reply for another user's library");
  }
};

/** What pages may ask of the snippet cache. Payloads come from pages, whatever their types say. */
export const cacheHandlers = ({
  userDataFolder,
  settings,
  startPhraseMiner,
  libraryCleared,
}: Surroundings) => {
  const answers = executedAnswersIn(settings);

  const open = (userId: Id) => {
    try {
      resourceCache.init(userDataFolder, userId);
    } catch (error) {
      // The damaged file has been set aside, so there is room for a new one.
      if (!isDamage(error)) throw error;
      resourceCache.init(userDataFolder, userId);
    }
  };

  return {
    ...keptSnippetHandlers(userDataFolder),

    initResourceCacheForUser(payload) {
      const userId = checkedUserId(payload?.userId);
      open(userId);
      resourceCache.noteServer(String(settings.get('apiServer') ?? ''));
      try {
        startPhraseMiner?.(join(userDataFolder, `phrase-miner-${userId}.json`));
      } catch (error) {
        log.warn('the phrase miner did not start:', error);
      }
      return { ok: true, hasAny: resourceCache.hasAny(), lastSyncTime: resourceCache.getLastSyncTime() };
    },

    applyResourceSync(batch) {
      if (!batch || typeof batch !== 'object') throw new Error('[resourceCache] a sync without a batch');
      checkOwner(batch.userId);
      return resourceCache.applySync({
        updated: listOf(batch.updated) as typeof batch.updated,
        deletedIds: listOf(batch.deletedIds)
          .map(numberOf)
          .filter((id) => id !== null),
        serverTime: typeof batch.serverTime === 'string' ? batch.serverTime : new Date().toISOString(),
        fullSnapshot: Boolean(batch.fullSnapshot),
        unfinished: batch.unfinished === true,
        history: textOf(batch.history),
      });
    },

    putCachedResource(payload) {
      checkOwner(payload.userId);
      resourceCache.putSaved(payload.row, textOf(payload.history));
      return { ok: true };
    },

    deleteCachedResource(payload) {
      const id = numberOf(payload?.id);
      return id === null ? { ok: false, removed: 0 } : { ok: true, removed: resourceCache.deleteById(id) };
    },

    getCachedResource: (id) => resourceCache.getResource(numberOf(id) ?? Number.NaN),

    getCachedResourceByKey: (key) => (typeof key === 'string' ? resourceCache.getResourceByKey(key) : null),

    getAllCachedResources(payload) {
      const after = numberOf(payload?.after);
      if (after === null) return resourceCache.getAllResources();
      return resourceCache.resourcesAfter(after, numberOf(payload?.owner));
    },

    async listCachedTriggerKeys(payload) {
      const after = numberOf(payload?.after);
      if (after !== null) {
        const upTo = numberOf(payload?.upTo) ?? Number.POSITIVE_INFINITY;
        return resourceCache.triggerKeysAfter(Math.max(0, after)).filter(({ id }) => id <= upTo);
      }
      const steps = resourceCache.triggerKeySteps();
      return (await runInSlices(steps, { isWanted: () => true, mustWait: () => false })) ?? [];
    },

    listCachedResources: (payload) =>
      resourceCache.listLibrary({
        ...payload,
        page: Math.max(0, Math.trunc(numberOf(payload?.page) ?? 0)),
        pageSize: Math.max(1, Math.trunc(numberOf(payload?.pageSize) ?? DEFAULT_RESULTS)),
      }),

    searchCachedResources(payload) {
      const limit = Math.trunc(numberOf(payload?.limit) ?? 0) || DEFAULT_RESULTS;
      let room = LETTERS_A_LIST;
      return resourceCache
        .searchLibrary(String(payload?.q ?? ''), Math.min(Math.max(limit, 1), MAX_RESULTS))
        .filter(({ value }) => {
          if (value.length > room) return false;
          room -= value.length;
          return true;
        });
    },

    touchCachedResourceUsage(id) {
      resourceCache.touchUsage(numberOf(id) ?? Number.NaN);
      return { ok: true };
    },

    getResourceCacheSyncTime: () => resourceCache.getLastSyncTime(),

    resourceCacheHasAny: () => resourceCache.hasAny(),

    clearResourceCache() {
      try {
        // A session may end before its library was opened; the file of the last run is there all the same.
        if (resourceCache.getCurrentUserId() === null) open(NOBODY);
        resourceCache.clear();
      } finally {
        // What arrives late finds no library to end up in, until somebody signs in.
        resourceCache.close();
        libraryCleared?.();
      }
      return { ok: true };
    },

    lookupResourceForExecution: (trigger) => lookupForExecution(answers, trigger),

    lookupResourceOffline: (request) => lookupOffline(request),

    rememberExecutedResource({ userId, key, resource }) {
      // An answer that comes after the sign-out must not stay behind in the settings.
      if (String(userId) === String(resourceCache.getCurrentUserId()))
        answers.remember(userId, key, resource);
    },

    forgetExecutedResource: (trigger) => answers.forget(String(trigger)),

    forgetExecutedResourcesOfUser: (userId) => answers.forgetUser(userId),
  } satisfies Partial<RequestHandlers>;
};
