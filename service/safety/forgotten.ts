import type { Service } from '../service.ts';

/** The last change that a program knows of, as it was told. */
export interface NewestSnippet {
  id: number;
  createdAt: string;
  updatedAt: string;
}

/**
 * Whether the database is an older one than the program has talked to: an empty one after a loss, or a backup.
 * Nothing has to be noted when a backup is put in place, by whatever means.
 */
export const hasForgotten = (
  { db }: Pick<Service, 'db'>,
  { id, createdAt, updatedAt }: NewestSnippet,
): boolean => {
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

/** As the programs send it with a sync: "12 2026-12-24T10:00:00.000Z 2026-12-24T10:00:00.000Z". */
export const readNewest = (text: string | undefined): NewestSnippet | undefined => {
  const [id, createdAt, updatedAt] = (text ?? '').split(' ');
  return Number.isSafeInteger(Number(id)) && createdAt && updatedAt
    ? { id: Number(id), createdAt, updatedAt }
    : undefined;
};
