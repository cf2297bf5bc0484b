import type Database from 'better-sqlite3';
import { searchText } from './searchText.ts';

/** So many rows are indexed at once; with more the keyboard would have to wait, so they follow bit by bit. */
const AT_ONCE = 2000;
const ROWS_A_STEP = 150;
const PAGES_A_STEP = 10;

export interface SearchIndex {
  /** Runs `write`, which changes or deletes the rows `before` and leaves the rows `after` with new words. */
  follow(before: number[], after: number[], write: () => void): void;
  /** Empties the index; all rows are indexed anew by `catchUp`. */
  restart(): void;
  /**
   * A few milliseconds of the work that can wait: indexing the rest of a large sync, and taking the words of
   * deleted snippets off the disk. Answers whether there is more.
   */
  catchUp(): boolean;
}

export const searchIndexOf = (db: Database.Database): SearchIndex => {
  db.function('search_text', { deterministic: true }, (text) => searchText(text as string | null));
  const texts =
    'id, search_text(key), search_text(name), search_text(value) FROM resources WHERE id IN (SELECT value FROM json_each(?)) AND id';
  const indexed = 'IN (SELECT id FROM resources_fts_docsize)';
  const add = db.prepare(
    `INSERT INTO resources_fts (rowid, key, name, value) SELECT ${texts} NOT ${indexed}`,
  );
  // The index holds no text of its own: to forget a row it must be told what the row said.
  const remove = db.prepare(
    `INSERT INTO resources_fts (resources_fts, rowid, key, name, value) SELECT 'delete', ${texts} ${indexed}`,
  );
  const removeAll = db.prepare("INSERT INTO resources_fts (resources_fts) VALUES ('delete-all')");
  const missingIds = db.prepare<[], number>(`SELECT id FROM resources WHERE id NOT ${indexed}`).pluck();
  const merge = db.prepare(
    "INSERT INTO resources_fts (resources_fts, rank) VALUES ('merge', CAST(? AS INTEGER))",
  );
  const changes = db.prepare<[], number>('SELECT total_changes()').pluck();

  /** Rows that still have to be indexed; null when only the file knows. */
  let missing: number[] | null = null;
  let merging: 'needed' | 'running' | 'done' = 'needed';

  const restart = () => {
    missing = null;
    merging = 'needed';
    removeAll.run();
  };

  return {
    follow(before, after, write) {
      merging = 'needed';
      if (before.length > AT_ONCE) restart();
      else remove.run(JSON.stringify(before));
      write();
      if (after.length > AT_ONCE) missing = missing?.concat(after) ?? null;
      else add.run(JSON.stringify(after));
    },
    restart,
    catchUp() {
      missing ??= missingIds.all();
      if (missing.length > 0) {
        add.run(JSON.stringify(missing.splice(-ROWS_A_STEP)));
        return true;
      }
      if (merging === 'done') return false;
      const before = changes.get()!;
      // A negative number of pages starts a new merge of everything, a positive one goes on with it.
      merge.run(merging === 'needed' ? -PAGES_A_STEP : PAGES_A_STEP);
      merging = changes.get()! - before < 2 ? 'done' : 'running';
      return merging === 'running';
    },
  };
};
