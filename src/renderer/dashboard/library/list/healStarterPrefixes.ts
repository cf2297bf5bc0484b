/**
 * A new account's snippets begin with a symbol that some keyboards can't type. The main process knows better
 * symbols once it has seen the keyboard's layouts; this gives them to the snippets, once for each advice.
 */

import { getUser } from '#renderer/foundation/actions/authActions.ts';
import { apiClient, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import type { StarterPrefixAdvice } from '#shared/records.ts';

const DONE_KEY = 'zq_starter_prefix_heal_v2';
const RETRY_MS = [1000, 2000, 4000, 8000, 15_000];
const PREFIXES = [';', ',', '='];

interface Healed {
  prefix: string | null;
  /** Given when the account's own prefix has changed with it. */
  inlinePrefix?: string | null;
}

let isStarted = false;

const heal = async (userId: string, advice: StarterPrefixAdvice): Promise<Healed | null> => {
  const newPrefix = PREFIXES.includes(advice.newPrefix) ? advice.newPrefix : '';
  const keepPrefixes = advice.keepPrefixes.filter((prefix) => prefix !== newPrefix);
  const reply = await apiClient.post<Wrapped<Healed>>(
    '/secured/resources/heal-starter-prefixes',
    { newPrefix, keepPrefixes },
    { bookkeeping: true },
  );
  const healed = reply.data.data;
  const isDone = (healed.prefix ?? '') === newPrefix && authService.getUserId() === userId;
  return isDone ? healed : null;
};

/** Answers how to stop. */
export const healStarterPrefixesIfNeeded = (): AppThunk<() => void> => (dispatch) => {
  if (isStarted) return () => {};
  isStarted = true;
  let isLeft = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const look = async (attempt = 0): Promise<void> => {
    const userId = authService.getUserId();
    if (!userId) return;
    const advice = await ask('readStarterPrefixHealAdvice');
    if (isLeft) return;
    if (!advice?.decided) {
      const delay = RETRY_MS[attempt];
      if (delay) timer = setTimeout(() => void look(attempt + 1), delay);
      return;
    }
    // Each account has starter snippets of its own.
    const done = `done:${advice.keepPrefixes.toSorted().join('')} ${userId}`;
    const isDone = authService.getLocalStorageItem(DONE_KEY) === done;
    try {
      const healed = advice.needsHeal && !isDone ? await heal(userId, advice) : undefined;
      if (healed !== null) authService.setLocalStorageItem(DONE_KEY, done);
      if (!healed) return;
      if ('inlinePrefix' in healed) await dispatch(getUser(userId));
      await resourceSyncService.requestSync(userId, { fullResync: true, delayMs: 0 });
    } catch {
      // The next start tries again.
    }
  };

  void look();
  return () => {
    isStarted = false;
    isLeft = true;
    clearTimeout(timer);
  };
};
