import type { RequestHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import type { SettingsStore } from '#main/settingsStore.ts';
import type { Id } from '#shared/records.ts';
import { createResultHistory } from './resultHistory.ts';
import { normaliseRetention } from './retention.ts';

const log = logger('resultHistory');

const RETENTION_KEY = 'resultHistory.retention';
const PURGE_EVERY_MS = 60 * 60 * 1000;

interface Surroundings {
  userDataFolder: string;
  settings: SettingsStore;
  /** Who is signed in, or was last: signing out asks for the results' removal when nobody is any more. */
  userId(): Id | null | undefined;
}

export const resultRequests = ({ userDataFolder, settings, userId }: Surroundings) => {
  const history = createResultHistory();
  let timer: NodeJS.Timeout | undefined;

  const retention = () => normaliseRetention(settings.get(RETENTION_KEY));

  const keepPurging = () => {
    timer ??= setInterval(() => {
      try {
        history.purgeExpired();
      } catch (error) {
        log.warn('scheduled purge failed', error);
      }
    }, PURGE_EVERY_MS).unref();
  };

  /** A page that has opened its user's file doesn't open it again, though another one may be open now. */
  const ofUser = () => {
    const id = userId();
    if (history.isOpen() && id) history.init(userDataFolder, id);
    return history;
  };

  const clear = () => {
    const id = userId();
    // A run in which nobody looked at results has opened none; those of earlier runs go all the same.
    if (id && history.hasFile(userDataFolder, id)) history.init(userDataFolder, id);
    history.clear();
  };

  const handlers = {
    initResultHistoryForUser(payload) {
      history.init(userDataFolder, payload.userId);
      keepPurging();
      return { ok: true, retention: retention() };
    },
    storeResultHistoryEntry(entry) {
      try {
        return { ok: true, retention: retention(), data: ofUser().add(entry, retention()) };
      } catch (error) {
        log.warn('add failed', error);
        return { ok: false, retention: retention(), data: null, error: 'add_failed' };
      }
    },
    listResultHistoryEntries: (options) => ({
      ok: true,
      retention: retention(),
      data: ofUser().list(options ?? {}),
    }),
    listSavedResultHistoryEntries: (options) => ({
      ok: true,
      retention: retention(),
      data: ofUser().listSaved(options ?? {}),
    }),
    markResultHistoryEntrySaved: ({ id, resourceId }) => ({
      ok: true,
      data: ofUser().markSaved(Number(id), resourceId == null ? null : Number(resourceId)),
    }),
    removeResultHistoryEntry: ({ id }) => ofUser().delete(Number(id)),
    clearStoredResultHistory() {
      clear();
      return { ok: true };
    },
    readResultHistoryRetention: () => ({ ok: true, retention: retention() }),
    writeResultHistoryRetention(payload) {
      const chosen = normaliseRetention(payload?.retention);
      settings.set(RETENTION_KEY, chosen);
      if (chosen === 'off') clear();
      else keepPurging();
      return { ok: true, retention: chosen };
    },
    purgeExpiredResultHistory: () => ({ ok: true, purged: history.purgeExpired() }),
  } satisfies Partial<RequestHandlers>;

  return {
    handlers,
    /** What has expired since the last run goes now, even if nobody looks at results in this one. */
    signedIn(id: Id) {
      try {
        if (history.hasFile(userDataFolder, id)) handlers.initResultHistoryForUser({ userId: id });
      } catch (error) {
        log.warn('expired results are still there', error);
      }
    },
    stop() {
      clearInterval(timer);
      history.close();
    },
  };
};
