/** Which trigger prefix the tutorial and the hints teach this user. */
import type { Id } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { getAppStore } from '../appStore.ts';
import { request } from '../bridge.ts';
import { tellAll } from '../tellAll.ts';

export interface TeachPrefixDetails {
  userId: string | null;
  value: string | null;
  source: 'ipc' | 'rows' | 'account' | 'none';
  reason: string;
}
type Finding = Omit<TeachPrefixDetails, 'userId'>;
type Listener = (value: string | null, userId: string, details: Finding) => void;

interface LibraryRow {
  id: Id;
  prefix?: string | null;
  user_id?: Id | null;
  userId?: Id | null;
}

/** The dashboard's loaded rows, as far as they are this user's own. */
const ownRows = (userId: string): LibraryRow[] => {
  const state = getAppStore()?.getState() as { resourcesReducer?: { resourcesData?: unknown } } | undefined;
  const rows = state?.resourcesReducer?.resourcesData;
  if (!Array.isArray(rows)) return [];
  return (rows as LibraryRow[]).filter(({ id, user_id, userId: owner }) => {
    const rowOwner = user_id ?? owner;
    return Number(id) !== DEMO_ID && (!rowOwner || String(rowOwner) === userId);
  });
};

const mostUsedPrefix = (rows: LibraryRow[]): string | null => {
  const counts = new Map<string, number>();
  for (const { prefix } of rows) if (prefix) counts.set(prefix, (counts.get(prefix) ?? 0) + 1);
  let best: string | null = null;
  for (const [prefix, count] of counts) if (best === null || count > (counts.get(best) ?? 0)) best = prefix;
  return best;
};

const accountPrefix = (userId: string): string | null => {
  const user = getAppStore()?.getState().usersReducer.user;
  return String(user?.id) === userId ? (user?.triggersState?.inlinePrefix ?? null) : null;
};

const find = (answer: unknown, userId: string): Finding => {
  if (typeof answer === 'string' && answer) {
    return { value: answer, source: 'ipc', reason: 'prefix-to-teach' };
  }
  const rows = ownRows(userId);
  if (rows.length) {
    const value = mostUsedPrefix(rows);
    return { value, source: 'rows', reason: value ? 'row-prefix' : 'rows-bare' };
  }
  const fromAccount = accountPrefix(userId);
  if (fromAccount) return { value: fromAccount, source: 'account', reason: 'triggersState.inlinePrefix' };
  return { value: null, source: 'none', reason: answer == null ? 'ipc-null' : 'ipc-empty' };
};

export const createTeachPrefix = () => {
  let held: TeachPrefixDetails = { userId: null, value: null, source: 'none', reason: 'not-computed' };
  const listeners = new Set<Listener>();

  const detailsFor = (userId: Id | null | undefined): TeachPrefixDetails | null =>
    userId && held.userId === String(userId) ? { ...held } : null;

  return {
    getTeachPrefix: (userId?: Id | null): string | null => detailsFor(userId)?.value ?? null,
    getTeachPrefixDetails: detailsFor,

    subscribeTeachPrefix(listener: Listener): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },

    async refreshTeachPrefix(userId?: Id | null): Promise<string | null> {
      if (!userId) return null;
      const id = String(userId);
      let answer: unknown;
      try {
        answer = await request('readPrefixToTeach', { userId });
      } catch (error) {
        console.warn('[resourceSyncService] prefix-to-teach failed, keeping last value', error);
        return detailsFor(id)?.value ?? null;
      }
      const found = find(answer, id);
      const { userId: heldId, value, source, reason } = held;
      const same =
        heldId === id && value === found.value && source === found.source && reason === found.reason;
      if (same) return value;
      held = { userId: id, ...found };
      tellAll(listeners, found.value, id, found);
      return found.value;
    },
  };
};
