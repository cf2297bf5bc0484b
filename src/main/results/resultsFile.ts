import { closeSync, openSync, rmSync } from 'node:fs';
import Sqlite from 'better-sqlite3';
import { isDamage } from '#main/cache/damage.ts';
import { logger } from '#main/log.ts';

const log = logger('resultHistory');

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS results (
    id INTEGER PRIMARY KEY,
    usage_id INTEGER,
    feature_type TEXT,
    command_name TEXT,
    command_text TEXT,
    command_source TEXT,
    model TEXT,
    input_text TEXT,
    output_text TEXT,
    credits REAL,
    status TEXT,
    saved_resource_id INTEGER,
    saved_at TEXT,
    created_at TEXT NOT NULL,
    expires_at TEXT
  );
  CREATE INDEX IF NOT EXISTS idx_result_history_created_at ON results (created_at);
  CREATE INDEX IF NOT EXISTS idx_result_history_expires_at ON results (expires_at);
  CREATE INDEX IF NOT EXISTS idx_result_history_usage_id ON results (usage_id);
`;

/** Columns that files of earlier versions lack. */
const ADDED = { command_text: 'TEXT', saved_resource_id: 'INTEGER', saved_at: 'TEXT' };

const ensureColumns = (db: Sqlite.Database) => {
  const columns = db.pragma('table_info(results)') as { name: string }[];
  for (const [column, type] of Object.entries(ADDED)) {
    if (columns.some(({ name }) => name === column)) continue;
    try {
      db.exec(`ALTER TABLE results ADD COLUMN ${column} ${type}`);
    } catch (error) {
      log.warn(`ensureColumn(${column}) failed`, error);
    }
  }
};

const open = (file: string): Sqlite.Database => {
  // What people have an AI write is nobody else's business on a shared computer.
  closeSync(openSync(file, 'a', 0o600));
  const db = new Sqlite(file);
  try {
    // A deleted text would else stay readable in the file.
    db.pragma('secure_delete = ON');
    db.exec(SCHEMA);
    ensureColumns(db);
  } catch (error) {
    db.close();
    throw error;
  }
  return db;
};

/** A broken file can't be read, nor emptied at the sign-out: it gives way to a new one. */
export const openResultsFile = (file: string): Sqlite.Database => {
  try {
    return open(file);
  } catch (error) {
    if (!isDamage(error)) throw error;
    log.error('the results were damaged, and begin anew:', error);
    for (const ending of ['', '-journal', '-wal', '-shm']) rmSync(file + ending, { force: true });
    return open(file);
  }
};
