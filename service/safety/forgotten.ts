import { type Service, timeText } from '../service.ts';
import { lostAfter } from './history.ts';

export interface NewestSnippet {
  id: number;
  createdAt: string;
  updatedAt: string;
}

/** What a program says of the database that it has talked to last. */
export interface LastHeard {
  /** The place in the history that it was told. */
  history?: string | undefined;
  /** The last change that it knows of. */
  newest?: NewestSnippet | undefined;
}

/** For programs that were told no place yet: what was saved since the loss may hide it from them. */
const lacksNewest = ({ db }: Pick<Service, 'db'>, { id, createdAt, updatedAt }: NewestSnippet): boolean => {
  const row = db.one<{ created_at: string; updated_at: string }>(
    'SELECT created_at, updated_at FROM snippets WHERE id = ?',
    id,
  );
  if (row) return row.created_at !== createdAt || row.updated_at < updatedAt;
  const highest =
    db.value<number | undefined>("SELECT seq FROM sqlite_sequence WHERE name = 'snippets'") ?? 0;
  // Deleted, as far as this database was there at the time.
  const begun = db.value<string | null>('SELECT min(created_at) FROM accounts');
  return id > highest || begun === null || updatedAt < begun;
};

/**
 * What a program needs to know of a database that is older than the one it has talked to: an empty one after a loss, or
 * a backup. What was changed until `forgottenSince` was known here, and went on purpose.
 */
export const whatIsForgotten = (
  service: Pick<Service, 'db'>,
  { history, newest }: LastHeard,
): { forgotten?: true; forgottenSince?: string } => {
  if (!history) return newest && lacksNewest(service, newest) ? { forgotten: true } : {};
  const stamp = lostAfter(service.db, history);
  return stamp === null ? {} : { forgotten: true, forgottenSince: timeText(stamp) };
};

/** As the programs send it with a sync; the snippet as "12 2026-12-24T10:00:00.000Z 2026-12-24T10:00:00.000Z". */
export const readLastHeard = (headers: Readonly<Record<string, string | undefined>>): LastHeard => {
  const [id, createdAt, updatedAt] = (headers['x-newest-snippet'] ?? '').split(' ');
  const isSnippet = Number.isSafeInteger(Number(id)) && createdAt && updatedAt;
  return {
    history: headers['x-known-history'],
    newest: isSnippet ? { id: Number(id), createdAt, updatedAt } : undefined,
  };
};
