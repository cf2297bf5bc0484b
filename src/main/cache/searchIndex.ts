import type Database from 'better-sqlite3';
import { logger } from '#main/log.ts';
import { isFileDamage } from './damage.ts';

const log = logger('resourceCache');

/**
 * "secure-delete" takes the words of deleted snippets off the disk. The other two keep the index in one piece
 * after a rebuild, which makes both searches and changes faster.
 */
const SETTINGS = `
  INSERT INTO resources_fts (resources_fts, rank) VALUES ('secure-delete', 1);
  INSERT INTO resources_fts (resources_fts, rank) VALUES ('pgsz', 2000);
  INSERT INTO resources_fts (resources_fts, rank) VALUES ('hashsize', ${64 * 1024 * 1024});
`;

/** Taking one snippet out costs about as much as indexing this many anew. */
const REMOVAL_COST = 50;

export interface SearchIndex {
  /**
   * Runs `write`, which changes the rows with the ids `before` and leaves those with the ids `after`,
   * and keeps the index in step. A failing index is logged; what `write` did stands.
   */
  follow(before: number[], after: number[], total: number, write: () => void): void;
  rebuild(): void;
}

export const searchIndexOf = (db: Database.Database): SearchIndex => {
  const rebuild = db.prepare("INSERT INTO resources_fts (resources_fts) VALUES ('rebuild')");
  const texts = 'id, key, name, value FROM resources WHERE id IN (SELECT value FROM json_each(?))';
  const add = db.prepare(`INSERT INTO resources_fts (rowid, key, name, value) SELECT ${texts}`);
  // The index holds no text of its own: to forget a row it must be told what the row said.
  const remove = db.prepare(
    `INSERT INTO resources_fts (resources_fts, rowid, key, name, value) SELECT 'delete', ${texts}`,
  );

  const attempt = (label: string, run: () => void): boolean => {
    try {
      run();
      return true;
    } catch (error) {
      if (isFileDamage(error)) throw error;
      log.warn(`${label} failed:`, error);
      return false;
    }
  };

  const rebuildIndex = () =>
    void attempt('rebuilding the search index', () => {
      db.exec(SETTINGS);
      rebuild.run();
    });

  return {
    follow(before, after, total, write) {
      const inStep =
        before.length * REMOVAL_COST + after.length < total &&
        attempt('updating the search index', () => remove.run(JSON.stringify(before)));
      write();
      if (!inStep || !attempt('updating the search index', () => add.run(JSON.stringify(after)))) {
        rebuildIndex();
      }
    },
    rebuild: rebuildIndex,
  };
};
