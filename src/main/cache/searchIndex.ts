import type Database from 'better-sqlite3';
import type { Steps } from '#main/triggers/slices.ts';
import { searchText } from './searchText.ts';

/** So many characters are indexed at once; with more the keyboard would have to wait. */
const AT_ONCE = 40_000;
/** In a thread, which only keeps others from writing. */
const A_STEP = 200_000;
/** What a row costs beside its text, in characters. */
const ROW = 20;
const PAGES_A_STEP = 100;

/**
 * Follows the snippets. What comes in large numbers is left to a thread (tidyThread.ts), and so is joining the parts
 * that each change leaves behind.
 */
export const searchIndexOf = (db: Database.Database) => {
  db.function('search_text', { deterministic: true }, (text) => searchText(text as string | null));
  const isMissing = 'NOT EXISTS (SELECT 1 FROM resources_fts_docsize d WHERE d.id = resources.id)';
  const add = db.prepare(
    `INSERT INTO resources_fts (rowid, key, name, value)
     SELECT id, search_text(key), search_text(name), search_text(value) FROM resources
     WHERE id IN (SELECT value FROM json_each(?)) AND ${isMissing}`,
  );
  const remove = db.prepare('DELETE FROM resources_fts WHERE rowid IN (SELECT value FROM json_each(?))');
  const removeAll = db.prepare("INSERT INTO resources_fts (resources_fts) VALUES ('delete-all')");
  const missing = db.prepare<[], { id: number; length: number }>(
    `SELECT id, ifnull(octet_length(value), 0) AS length FROM resources WHERE ${isMissing}`,
  );
  const isBehind = db
    .prepare('SELECT (SELECT count(*) FROM resources) <> (SELECT count(*) FROM resources_fts_docsize)')
    .pluck();
  const mergePages = db.prepare(
    "INSERT INTO resources_fts (resources_fts, rank) VALUES ('merge', CAST(? AS INTEGER))",
  );
  const changes = db.prepare<[], number>('SELECT total_changes()').pluck();

  /** In one statement: each one leaves a part of the index behind. */
  const addRows = (rows: { id: number }[]) => void add.run(JSON.stringify(rows.map(({ id }) => id)));

  return {
    /** To be called in the transaction that removes or rewrites these rows. */
    forget(ids: number[]): void {
      if (ids.length > 0) remove.run(JSON.stringify(ids));
    },
    /** Rows that stand there with new words: at once, unless they are too many. */
    learn(rows: { id: number; length: number }[]): void {
      if (rows.reduce((sum, { length }) => sum + length + ROW, 0) <= AT_ONCE) addRows(rows);
    },
    clear: () => void removeAll.run(),
    isBehind: () => isBehind.get() === 1,

    /** Adds the rows that are missing; short enough at each step that others can write. */
    *catchUp(): Steps<void> {
      for (let rows = missing.all(); rows.length > 0; ) {
        const step: typeof rows = [];
        for (let length = 0; rows.length > 0 && length < A_STEP; length += step.at(-1)!.length + ROW) {
          step.push(rows.pop()!);
        }
        addRows(step);
        yield;
      }
    },
    /** Writes the whole index anew, without the words of deleted snippets. */
    *merge(): Steps<void> {
      // A negative number of pages starts a new merge of everything, a positive one goes on with it.
      for (let pages = -PAGES_A_STEP; ; pages = PAGES_A_STEP) {
        const before = changes.get()!;
        mergePages.run(pages);
        if (changes.get()! - before < 2) return;
        yield;
      }
    },
  };
};
