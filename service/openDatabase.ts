import { closeSync, openSync } from 'node:fs';
import Sqlite from 'better-sqlite3';
import { searchFold } from '#shared/accentFolding.ts';
import { migrations } from './migrations.ts';
import { plainText } from './plainText.ts';

/** Two names are the same when they differ in case alone. */
export const lowerText = (text: string): string => text.normalize('NFC').toLowerCase();

export type SqlValue = string | number | null;
/** By column. The names are the code's own, never a caller's. */
export type Row = Readonly<Record<string, SqlValue | boolean>>;

const valuesOf = (row: Row): SqlValue[] =>
  Object.values(row).map((value) => (typeof value === 'boolean' ? Number(value) : value));

export interface Database {
  one<Row>(sql: string, ...values: SqlValue[]): Row | undefined;
  all<Row>(sql: string, ...values: SqlValue[]): Row[];
  /** As `all`, up to and with the row at which it is enough. */
  until<Row>(isEnough: (row: Row) => boolean, sql: string, ...values: SqlValue[]): Row[];
  /** For single-column queries such as `SELECT count(*)`. */
  value<Value>(sql: string, ...values: SqlValue[]): Value;
  /** Answers the new row's id. */
  insert(table: string, row: Row): number;
  update(table: string, id: number, changes: Row): void;
  /** Answers how many rows changed. */
  change(sql: string, ...values: SqlValue[]): number;
  transaction<Result>(work: () => Result): Result;
  /** A transaction that nobody waits for until it is on the disk: a power cut may take the last of them. */
  note<Result>(work: () => Result): Result;
  /**
   * Runs once the running transaction is on the disk, never if it fails; at once when there is none. Of several actions
   * with one name only the last one runs.
   */
  afterCommit(action: () => void, name?: string): void;
  /** Copies everything to another file, whole although others write meanwhile. */
  backup(file: string): Promise<unknown>;
  close(): void;
}

/** A table that was rebuilt leaves its old room in the file, and in each backup of it. */
const giveBackRoom = (sqlite: Sqlite.Database): void => {
  const count = (what: string) => sqlite.pragma(what, { simple: true }) as number;
  if (count('freelist_count') < count('page_count') / 4) return;
  try {
    sqlite.exec('VACUUM');
  } catch {
    // It needs some room itself, and the file is as good without.
  }
};

const prepareFile = (sqlite: Sqlite.Database, file: string): void => {
  sqlite.pragma('journal_mode = WAL');
  // An answered save must outlive a power cut, not only a crash of the process.
  sqlite.pragma('synchronous = FULL');

  const version = sqlite.pragma('user_version', { simple: true }) as number;
  if (version > migrations.length) throw new Error(`${file} was written by a newer version of this program.`);
  // Migrations may rebuild tables that others refer to.
  sqlite.pragma('foreign_keys = OFF');
  migrations.slice(version).forEach((script, index) => {
    sqlite.transaction(() => {
      sqlite.exec(script);
      sqlite.pragma(`user_version = ${version + index + 1}`);
    })();
  });
  sqlite.pragma('foreign_keys = ON');
  if (version > 0 && version < migrations.length) giveBackRoom(sqlite);
};

export const openDatabase = (file: string): Database => {
  // Its companion files take over these rights.
  closeSync(openSync(file, 'a', 0o600));
  const sqlite = new Sqlite(file);
  try {
    prepareFile(sqlite, file);
  } catch (error) {
    sqlite.close();
    throw error;
  }

  // Case and accents matter to SQLite: search and order by the folded text instead.
  for (const [name, change] of Object.entries({ fold: searchFold, lower_text: lowerText })) {
    sqlite.function(name, { deterministic: true }, (text) => (text === null ? null : change(String(text))));
  }
  sqlite.function('plain_text', { deterministic: true }, (value) =>
    // Texts without formatting are stored as they are.
    /^\s*</.test(String(value)) ? plainText(String(value)) : String(value),
  );

  let waiting = new Map<unknown, () => void>();
  const transaction = <Result>(work: () => Result): Result => {
    if (sqlite.inTransaction) return work();
    waiting = new Map();
    const result = sqlite.transaction(work)();
    const actions = waiting;
    waiting = new Map();
    for (const action of actions.values()) action();
    return result;
  };

  const note = <Result>(work: () => Result): Result => {
    if (sqlite.inTransaction) return work();
    sqlite.pragma('synchronous = NORMAL');
    try {
      return transaction(work);
    } finally {
      sqlite.pragma('synchronous = FULL');
    }
  };

  const statements = new Map<string, Sqlite.Statement>();
  const prepared = (sql: string) => {
    let statement = statements.get(sql);
    if (!statement) {
      statement = sqlite.prepare(sql);
      statements.set(sql, statement);
    }
    return statement;
  };

  return {
    one: <Row>(sql: string, ...values: SqlValue[]) => prepared(sql).get(...values) as Row | undefined,
    all: <Row>(sql: string, ...values: SqlValue[]) => prepared(sql).all(...values) as Row[],
    until: <Row>(isEnough: (row: Row) => boolean, sql: string, ...values: SqlValue[]) => {
      const rows: Row[] = [];
      for (const row of prepared(sql).iterate(...values) as Iterable<Row>) {
        rows.push(row);
        if (isEnough(row)) break;
      }
      return rows;
    },
    value: <Value>(sql: string, ...values: SqlValue[]) =>
      Object.values((prepared(sql).get(...values) as object | undefined) ?? {})[0] as Value,
    insert: (table, row) => {
      const columns = Object.keys(row);
      const sql = `INSERT INTO ${table} (${columns}) VALUES (${columns.map(() => '?')})`;
      return Number(prepared(sql).run(...valuesOf(row)).lastInsertRowid);
    },
    update: (table, id, changes) => {
      const columns = Object.keys(changes).map((column) => `${column} = ?`);
      prepared(`UPDATE ${table} SET ${columns} WHERE id = ?`).run(...valuesOf(changes), id);
    },
    change: (sql, ...values) => prepared(sql).run(...values).changes,
    transaction,
    note,
    afterCommit: (action, name) => {
      if (sqlite.inTransaction) waiting.set(name ?? action, action);
      else action();
    },
    backup: (copy) => sqlite.backup(copy),
    close: () => sqlite.close(),
  };
};
