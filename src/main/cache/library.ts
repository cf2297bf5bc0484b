import { statSync } from 'node:fs';
import { logger } from '#main/log.ts';
import type { CachedListQuery, Resource, SyncedRow } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { type CacheFile, openCacheFile } from './cacheFile.ts';
import { ForeignFileError } from './damage.ts';
import { fullTextQuery } from './fullTextQuery.ts';
import { listingOf } from './listing.ts';
import { type ResourceRow, resourceToRow, rowToResource } from './resourceRow.ts';
import { searchIndexOf } from './searchIndex.ts';
import { isOutdated } from './serverHistory.ts';

const log = logger('resourceCache');

export interface LibraryChanges {
  updated: SyncedRow[];
  deletedIds: number[];
  serverTime: string;
  fullSnapshot: boolean;
  unfinished?: boolean;
  /** The place in the server's history that the time belongs to. */
  history?: string | undefined;
}

/** So many rows, or with long texts fewer, are read in a millisecond or two. */
const ROWS_A_PAGE = 100;
const LETTERS_A_PAGE = 200_000;

type Meta = 'last_sync_time' | 'history' | 'server' | 'owner_user_id' | 'index_merged_at';

/** From so many snippets on a search needn't weigh each one. */
const BROAD = 500;
const CANDIDATES = 300;

const byId = (rows: ResourceRow[]) => new Map(rows.map((row) => [row.id as number, row]));

/** What a change has done to the library. */
export interface LibraryNews {
  changed: Resource[];
  removed: number[];
  /** More of the same change follows: old and new snippets stand there side by side. */
  unfinished?: boolean;
}

const libraryIn = (file: CacheFile, path: string) => {
  const { db, columns } = file;
  const list = columns.join(', ');
  const columnsOfRow = columns.map((column) => `r.${column}`).join(', ');
  const withIds = 'id IN (SELECT value FROM json_each(?))';
  const hasTriggerIndex = db
    .prepare("SELECT 1 FROM sqlite_master WHERE name = 'idx_resources_triggers'")
    .get();
  const statements = {
    write: db.prepare(
      `INSERT OR REPLACE INTO resources (${list}) VALUES (${columns.map(() => '?').join(', ')})`,
    ),
    deleteIds: db.prepare(`DELETE FROM resources WHERE ${withIds}`),
    all: db.prepare<[], ResourceRow>(`SELECT ${list} FROM resources ORDER BY id`),
    page: db.prepare<[number, number], ResourceRow>(
      `SELECT ${list} FROM resources WHERE id > ? ORDER BY id LIMIT ?`,
    ),
    pageOfOwner: db.prepare<[number, number, number], ResourceRow>(
      `SELECT ${list} FROM resources WHERE user_id = ? AND id > ? ORDER BY id LIMIT ?`,
    ),
    triggerKeys: db.prepare<[number], Pick<Resource, 'id' | 'key' | 'prefix'>>(
      `SELECT id, key, prefix FROM resources ${hasTriggerIndex ? 'INDEXED BY idx_resources_triggers' : ''}
       WHERE id > ? ORDER BY id LIMIT 2000`,
    ),
    withIds: db.prepare<[string], ResourceRow>(`SELECT ${list} FROM resources WHERE ${withIds}`),
    knownIds: db.prepare<[string], number>(`SELECT id FROM resources WHERE ${withIds}`).pluck(),
    byKey: db.prepare<[string], ResourceRow>(`SELECT ${list} FROM resources WHERE key = ?`),
    sharedIds: db
      .prepare<[], number>('SELECT id FROM resources WHERE team_id IS NOT NULL OR company_id IS NOT NULL')
      .pluck(),
    count: db.prepare<[], number>('SELECT count(*) FROM resources').pluck(),
    countOwn: db.prepare<[], number>(`SELECT count(*) FROM resources WHERE id <> ${DEMO_ID}`).pluck(),
    any: db.prepare('SELECT 1 FROM resources LIMIT 1').pluck(),
    // The plus keeps SQLite from reading all rows by their id.
    newest: db.prepare<[], { id: number; createdAt: string; updatedAt: string }>(
      `SELECT id, created_at AS createdAt, updated_at AS updatedAt FROM resources
       WHERE +id > 0 AND created_at IS NOT NULL AND updated_at IS NOT NULL ORDER BY updated_at DESC LIMIT 1`,
    ),
    readMeta: db.prepare<[Meta], string>('SELECT value FROM meta WHERE key = ?').pluck(),
    writeMeta: db.prepare('INSERT OR REPLACE INTO meta (key, value) VALUES (?, ?)'),
    forgetMeta: db.prepare<[Meta]>('DELETE FROM meta WHERE key = ?'),
    countUse: db.prepare(
      `INSERT INTO resource_usage (resource_id, use_count, last_used_at) VALUES (?, 1, ?)
       ON CONFLICT (resource_id) DO UPDATE SET use_count = use_count + 1, last_used_at = excluded.last_used_at`,
    ),
    usage: db.prepare<[], [number, unknown]>('SELECT resource_id, use_count FROM resource_usage').raw(),
    lastUsed: db.prepare<[number], ResourceRow>(
      `SELECT ${columnsOfRow} FROM resource_usage u JOIN resources r ON r.id = u.resource_id
       WHERE u.last_used_at > 0 AND r.id <> ${DEMO_ID}
       ORDER BY u.last_used_at DESC, u.use_count DESC, r.updated_at DESC
       LIMIT ?`,
    ),
    lastChanged: db.prepare<[number], ResourceRow>(
      `SELECT ${columnsOfRow} FROM resources r
       WHERE r.id <> ${DEMO_ID} AND r.id NOT IN (SELECT resource_id FROM resource_usage WHERE last_used_at > 0)
       ORDER BY r.updated_at DESC
       LIMIT ?`,
    ),
    usesOf: db
      .prepare<[string], [number, number]>(
        'SELECT resource_id, use_count FROM resource_usage WHERE resource_id IN (SELECT value FROM json_each(?))',
      )
      .raw(),
    someMatches: db
      .prepare<[string, number], number>(
        `SELECT rowid FROM resources_fts WHERE resources_fts MATCH ? AND rowid <> ${DEMO_ID} LIMIT ?`,
      )
      .pluck(),
    // The best ones are found by id alone; only they are read whole.
    search: db.prepare<[string, number], ResourceRow>(
      `SELECT ${columnsOfRow}
       FROM (
         SELECT f.rowid AS id, bm25(resources_fts, 10.0, 4.0, 1.0) AS score, coalesce(u.use_count, 0) AS uses
         FROM resources_fts f LEFT JOIN resource_usage u ON u.resource_id = f.rowid
         WHERE resources_fts MATCH ? AND f.rowid <> ${DEMO_ID}
         ORDER BY score, uses DESC
         LIMIT ?
       ) best JOIN resources r ON r.id = best.id
       ORDER BY best.score, best.uses DESC`,
    ),
  };
  const index = searchIndexOf(db);
  const listing = listingOf(file);

  /** Too many to weigh each: those with the words in their trigger first, then in their name, the most used first. */
  const broadSearch = (query: string, limit: number): ResourceRow[] => {
    const places = new Map<number, number>();
    for (const [place, scope] of ['{key} : ', '{name} : ', ''].entries()) {
      if (places.size >= limit) break;
      for (const id of statements.someMatches.all(`${scope}(${query})`, Math.max(CANDIDATES, limit))) {
        if (!places.has(id)) places.set(id, place);
      }
    }
    const uses = new Map(statements.usesOf.all(JSON.stringify([...places.keys()])));
    const best = [...places].sort(
      ([a, placeA], [b, placeB]) => placeA - placeB || (uses.get(b) ?? 0) - (uses.get(a) ?? 0) || a - b,
    );
    const ids = best.slice(0, limit).map(([id]) => id);
    const rows = byId(statements.withIds.all(JSON.stringify(ids)));
    return ids.flatMap((id) => rows.get(id) ?? []);
  };

  const checkpoint = () => {
    try {
      db.pragma('wal_checkpoint(TRUNCATE)');
    } catch {
      // The log stays longer than need be; nothing is lost.
    }
  };

  const same = (a: ResourceRow, b: ResourceRow) => columns.every((column) => a[column] === b[column]);
  const sameWords = (a: ResourceRow, b: ResourceRow) =>
    a.key === b.key && a.name === b.name && a.value === b.value;

  /**
   * Most rows of a batch are often the ones that are there already. Only what differs is written, so that a
   * snapshot of the whole library after each edit costs the keyboard's event loop next to nothing.
   */
  const replaceRows = (
    stored: Map<number, ResourceRow>,
    wanted: Map<number, ResourceRow>,
    gone: number[],
  ): ResourceRow[] => {
    const changed = [...wanted.values()].filter((row) => {
      const old = stored.get(row.id as number);
      return !old || !same(old, row);
    });
    const reworded = changed.filter((row) => {
      const old = stored.get(row.id as number);
      return !old || !sameWords(old, row);
    });
    if (changed.length === 0 && gone.length === 0) return [];
    index.forget([...reworded.map((row) => row.id as number), ...gone]);
    statements.deleteIds.run(JSON.stringify(gone));
    for (const row of changed) statements.write.run(columns.map((column) => row[column]));
    index.learn(reworded.map((row) => ({ id: row.id as number, length: String(row.value ?? '').length })));
    return changed;
  };

  const removeRows = (ids: number[]): number[] => {
    const gone = statements.knownIds.all(JSON.stringify(ids));
    db.transaction(() => replaceRows(new Map(), new Map(), gone)).immediate();
    return gone;
  };

  return {
    /** All of it or, when anything fails, nothing. */
    apply(
      { updated, deletedIds, serverTime, fullSnapshot, history }: LibraryChanges,
      owner: string,
    ): LibraryNews & { isNews: boolean } {
      const wanted = byId(updated.map(resourceToRow));
      // Immediate, since a thread may write between its first look and its first change.
      return db
        .transaction(() => {
          const stored = byId(
            fullSnapshot ? statements.all.all() : statements.withIds.all(JSON.stringify([...wanted.keys()])),
          );
          const known = fullSnapshot ? stored.keys() : statements.knownIds.all(JSON.stringify(deletedIds));
          const gone = fullSnapshot
            ? [...stored.keys()].filter((id) => !wanted.has(id))
            : [...new Set([...known, ...deletedIds.filter((id) => wanted.has(id))])];
          if (!fullSnapshot) for (const id of gone) wanted.delete(id);
          const changed = replaceRows(stored, wanted, gone);
          const before = statements.readMeta.get('last_sync_time');
          if (before !== serverTime) statements.writeMeta.run('last_sync_time', serverTime);
          if (history && !isOutdated(history, statements.readMeta.get('history') ?? null))
            statements.writeMeta.run('history', history);
          if (statements.readMeta.get('owner_user_id') !== owner) {
            statements.writeMeta.run('owner_user_id', owner);
          }
          return {
            changed: changed.map(rowToResource),
            removed: gone,
            isNews: changed.length > 0 || gone.length > 0 || before !== serverTime,
          };
        })
        .immediate();
    },
    removeRows,
    /** The server sends them again only to who asks for everything, so the time of the last sync goes with them. */
    removeSharedRows(): number[] {
      const ids = statements.sharedIds.all();
      if (ids.length > 0) statements.forgetMeta.run('last_sync_time');
      return removeRows(ids);
    },
    all: (): Resource[] => statements.all.all().map(rowToResource),
    /** The next ones by rising id, or the next of one author; none at the end. */
    pageAfter(id: number, limit = ROWS_A_PAGE, owner: number | null = null): Resource[] {
      const rows =
        owner === null
          ? statements.page.iterate(id, limit)
          : statements.pageOfOwner.iterate(owner, id, limit);
      const page: Resource[] = [];
      let letters = 0;
      for (const row of rows) {
        page.push(rowToResource(row));
        letters += String(row.value ?? '').length;
        if (letters >= LETTERS_A_PAGE) break;
      }
      return page;
    },
    list(query: CachedListQuery) {
      const { rows, total } = listing(query);
      return { rows: rows.map(rowToResource), total };
    },
    newest: () => statements.newest.get() ?? null,
    withId: (id: number): Resource | undefined =>
      statements.withIds.all(JSON.stringify([id])).map(rowToResource)[0],
    triggerKeysAfter: (id: number) => statements.triggerKeys.all(id),
    /** By rising id; sorted here, since SQLite takes four times as long when it is asked to. */
    withKey: (key: string): Resource[] =>
      statements.byKey
        .all(key)
        .map(rowToResource)
        .sort((a, b) => a.id - b.id),
    count: () => statements.count.get()!,
    /** How many snippets there are, without the demo row. */
    countOwn: () => statements.countOwn.get()!,
    hasAny: () => statements.any.get() !== undefined,
    search(typed: string, limit: number): Resource[] {
      if (!typed.trim()) {
        const used = statements.lastUsed.all(limit);
        const others = used.length < limit ? statements.lastChanged.all(limit - used.length) : [];
        return [...used, ...others].map(rowToResource);
      }
      const query = fullTextQuery(typed);
      if (!query) return [];
      const isBroad = statements.someMatches.all(query, BROAD).length === BROAD;
      return (isBroad ? broadSearch(query, limit) : statements.search.all(query, limit)).map(rowToResource);
    },
    isIndexBehind: index.isBehind,
    catchUpIndex: index.catchUp,
    emptyLog: checkpoint,
    path,
    fileSize: () => statSync(path).size,
    /** Bytes that are still in the log beside the file. */
    logLength: () => statSync(`${path}-wal`, { throwIfNoEntry: false })?.size ?? 0,
    countUse: (id: number, now: number) => void statements.countUse.run(id, now),
    usageCounts: () => new Map(statements.usage.all().map(([id, count]) => [id, Number(count) || 0])),
    readMeta: (key: Meta): string | null => statements.readMeta.get(key) ?? null,
    writeMeta: (key: Meta, value: string) => void statements.writeMeta.run(key, value),
    /** Rows, usage and notes go together, or stay together. The space on disk is given back if possible. */
    wipe(): void {
      db.transaction(() =>
        db.exec(
          `DELETE FROM resources; DELETE FROM resource_usage; DELETE FROM meta WHERE key NOT IN ('search_words', 'server');`,
        ),
      )();
      try {
        index.clear();
        db.exec('VACUUM');
      } catch (error) {
        log.warn('the emptied cache file could not be tidied up:', error);
      }
      checkpoint();
    },
    close(): void {
      checkpoint();
      db.close();
    },
  };
};

/** The snippets in one open file, with their index, usage counts and notes. */
export type Library = ReturnType<typeof libraryIn>;

export const openLibrary = (path: string): Library => {
  const file = openCacheFile(path);
  try {
    return libraryIn(file, path);
  } catch (error) {
    file.db.close();
    // The file's tables lack what ours have.
    if ((error as { code?: unknown }).code === 'SQLITE_ERROR') throw new ForeignFileError();
    throw error;
  }
};
