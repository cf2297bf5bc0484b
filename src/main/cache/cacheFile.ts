import { chmodSync, closeSync, existsSync, openSync } from 'node:fs';
import Database from 'better-sqlite3';
import { logger } from '#main/log.ts';
import { ForeignFileError, isDamage } from './damage.ts';
import { RESOURCE_COLUMNS, type ResourceColumn } from './resourceRow.ts';

const log = logger('resourceCache');

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS resources (
    id INTEGER PRIMARY KEY,
    user_id INTEGER,
    team_id INTEGER,
    company_id INTEGER,
    key TEXT NOT NULL,
    name TEXT,
    value TEXT,
    type TEXT,
    team_name TEXT,
    theme TEXT,
    language TEXT,
    tab_size INTEGER,
    terminal_type TEXT,
    prefix TEXT,
    aliases TEXT,
    variable_choices TEXT,
    updated_at TEXT,
    created_at TEXT
  );
  CREATE INDEX IF NOT EXISTS idx_resources_key ON resources (key);
  CREATE INDEX IF NOT EXISTS idx_resources_team_id ON resources (team_id);
  CREATE INDEX IF NOT EXISTS idx_resources_updated_at ON resources (updated_at);
  CREATE TABLE IF NOT EXISTS meta (key TEXT PRIMARY KEY, value TEXT);
  CREATE VIRTUAL TABLE IF NOT EXISTS resources_fts USING fts5(
    key, name, value,
    content = '', contentless_delete = 1,
    tokenize = 'unicode61 remove_diacritics 2',
    prefix = '2 3'
  );
  CREATE TABLE IF NOT EXISTS resource_usage (
    resource_id INTEGER PRIMARY KEY,
    use_count INTEGER NOT NULL DEFAULT 0,
    last_used_at INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS idx_resource_usage_last ON resource_usage (last_used_at);
`;

/** Names the rules by which texts become words. */
const SEARCH_WORDS = 'folded to letters, prefixes of 2 and 3, no pictures';

export interface CacheFile {
  db: Database.Database;
  /** The columns that the file has: an old one may lack some that can't be added. */
  columns: ResourceColumn[];
}

/** Runs a step that the cache can do without. A damaged file still throws. */
const softly = (label: string, run: () => unknown): void => {
  try {
    run();
  } catch (error) {
    if (isDamage(error)) throw error;
    log.warn(`${label} failed - continuing with what is on disk:`, error);
  }
};

const columnsOf = (db: Database.Database): Set<unknown> =>
  new Set(db.prepare("SELECT name FROM pragma_table_info('resources')").pluck().all());

/** Another program's file may have a table of the same name, in which no snippet could ever be stored. */
const isOurs = (db: Database.Database): boolean => {
  const columns = db
    .prepare<[], { name: string; required: number }>(
      'SELECT name, "notnull" AND dflt_value IS NULL AS required FROM pragma_table_info(\'resources\')',
    )
    .all();
  const names = columns.map(({ name }) => name);
  const known = new Set<string>(RESOURCE_COLUMNS);
  return (
    ['id', 'key', 'name', 'value'].every((name) => names.includes(name)) &&
    columns.every(({ name, required }) => !required || known.has(name))
  );
};

/** Whether the column was missing and is there now. */
const ensureColumn = (db: Database.Database, column: ResourceColumn): boolean => {
  try {
    if (columnsOf(db).has(column)) return false;
    db.exec(`ALTER TABLE resources ADD COLUMN ${column} TEXT`);
    return true;
  } catch (error) {
    if (isDamage(error)) throw error;
    log.warn(`ensureColumn(${column}) failed (continuing without it):`, error);
    return false;
  }
};

/** Left to itself SQLite joins the index's parts while a snippet is saved, which may write all of it anew. */
const NEW_INDEX = `
  INSERT INTO resources_fts (resources_fts, rank) VALUES ('automerge', 0);
  INSERT INTO resources_fts (resources_fts, rank) VALUES ('crisismerge', 1500);
  INSERT OR REPLACE INTO meta (key, value) VALUES ('search_words', '${SEARCH_WORDS}');
`;

/** An index by other rules is made anew, in short steps while the program runs. */
const isIndexOutdated = (db: Database.Database): boolean => {
  const tables = db.prepare("SELECT name FROM sqlite_master WHERE name IN ('meta', 'resources_fts')").pluck();
  if (tables.all().length < 2) return true;
  return db.prepare("SELECT value FROM meta WHERE key = 'search_words'").pluck().get() !== SEARCH_WORDS;
};

const prepareFile = (db: Database.Database): ResourceColumn[] => {
  // The log is taken into the file beside the event loop (tidyThread.ts).
  for (const pragma of [
    'journal_mode=WAL',
    'synchronous=NORMAL',
    'secure_delete=ON',
    'wal_autocheckpoint=0',
  ]) {
    softly(`pragma ${pragma}`, () => db.pragma(pragma));
  }
  softly('search index', () => {
    if (!isIndexOutdated(db)) return;
    db.exec('DROP TABLE IF EXISTS resources_fts');
    db.exec(SCHEMA);
    db.exec(NEW_INDEX);
  });
  softly('schema', () => db.exec(SCHEMA));
  ensureColumn(db, 'prefix');
  // The triggers of all snippets, without reading past their texts.
  softly('index of triggers', () =>
    db.exec('CREATE INDEX IF NOT EXISTS idx_resources_triggers ON resources (id, key, prefix)'),
  );
  ensureColumn(db, 'aliases');
  // Rows that came without their choices must come once more.
  if (ensureColumn(db, 'variable_choices')) {
    softly('reset sync cursor after adding variable_choices', () =>
      db.exec("DELETE FROM meta WHERE key = 'last_sync_time'"),
    );
  }
  const present = columnsOf(db);
  if (present.size > 0 && !isOurs(db)) throw new ForeignFileError();
  if (present.size === 0) {
    log.error('no resources table and the schema could not be written - cache unavailable');
    throw new Error('[resourceCache] schema could not be created');
  }
  return RESOURCE_COLUMNS.filter((column) => present.has(column));
};

/** Snippets hold passwords and addresses. SQLite gives the files beside this one the same rights. */
const keepPrivate = (file: string): void => {
  try {
    closeSync(openSync(file, 'a', 0o600));
    for (const ending of ['', '-wal', '-shm']) {
      if (existsSync(file + ending)) chmodSync(file + ending, 0o600);
    }
  } catch (error) {
    log.warn('other users of this computer may be able to read the snippet cache:', error);
  }
};

/** On a full disk there is no room for what several readers share; alone the snippets can be read all the same. */
const openConnection = (file: string): Database.Database => {
  const db = new Database(file);
  try {
    db.pragma('schema_version');
  } catch (error) {
    if (!/^SQLITE_IOERR_SHM/.test(String((error as { code?: unknown }).code))) return db;
    db.close();
    const alone = new Database(file);
    alone.pragma('locking_mode = EXCLUSIVE');
    return alone;
  }
  return db;
};

/** Opens the file and brings it up to date; throws when it can't be used. */
export const openCacheFile = (file: string): CacheFile => {
  let db: Database.Database;
  try {
    keepPrivate(file);
    db = openConnection(file);
  } catch (error) {
    log.error('Failed to open SQLite DB:', error);
    throw error;
  }
  try {
    return { db, columns: prepareFile(db) };
  } catch (error) {
    db.close();
    throw error;
  }
};
