import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, test } from 'vitest';
import { migrations } from './migrations.ts';
import { openDatabase } from './openDatabase.ts';

/** The version before the table of snippets was rebuilt. */
const OLD_VERSION = 13;

test('an upgrade keeps all snippets, gives no number twice, and leaves the file as large as it was', () => {
  const folder = mkdtempSync(join(tmpdir(), 'database-'));
  const file = join(folder, 'service.db');
  const old = new Sqlite(file);
  for (const script of migrations.slice(0, OLD_VERSION)) old.exec(script);
  old.pragma(`user_version = ${OLD_VERSION}`);
  old.exec(`INSERT INTO accounts (id, email, full_name, roles, settings, triggers_state, created_at, updated_at)
    VALUES (1, 'ann@example.org', 'Ann', '[]', '{}', '{}', 'then', 'then')`);
  const insert =
    old.prepare(`INSERT INTO snippets (user_id, key, name, value, type, created_at, updated_at, stamp)
    VALUES (1, ?, 'Photo', ?, 'text', 'then', 'then', 7)`);
  for (const key of ['a', 'b', 'c', 'd']) insert.run(key, key.repeat(1_000_000));
  old.exec("DELETE FROM snippets WHERE key = 'd'");
  old.close();
  const before = statSync(file).size;

  const db = openDatabase(file);
  const rows = db.all<{ id: number; key: string; value: string; stamp: number }>('SELECT * FROM snippets');
  expect(rows.map(({ id, key, value, stamp }) => [id, key, value.length, value[0], stamp])).toEqual([
    [1, 'a', 1_000_000, 'a', 7],
    [2, 'b', 1_000_000, 'b', 7],
    [3, 'c', 1_000_000, 'c', 7],
  ]);
  const { id: _, ...row } = rows[0]!;
  expect(db.insert('snippets', row)).toBe(5);
  db.close();
  expect(statSync(file).size).toBeLessThan(before * 1.1);
  rmSync(folder, { recursive: true });
});
