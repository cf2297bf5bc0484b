import { chmodSync, mkdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { breathe } from '../breathe.ts';
import type { Service } from '../service.ts';
import { backupFolder, backupsIn, DAY_MS, isDamage, nextBackup } from './dataFile.ts';

/** A start has better things to do first. */
const FIRST_MS = 60_000;
const LOOK_EVERY_MS = 30 * 60_000;
const KEPT = 7;

/** A table at a time, so that others are served in between. */
const checkCopy = async (file: string): Promise<boolean> => {
  const copy = new Sqlite(file);
  try {
    const tables = copy.prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table'").pluck();
    for (const table of tables.all()) {
      if (copy.pragma(`quick_check(${table})`, { simple: true }) !== 'ok') return false;
      await breathe();
    }
    return true;
  } catch (error) {
    if (isDamage(error)) return false;
    throw error;
  } finally {
    copy.close();
  }
};

/** Whole although others write meanwhile. Answers the new file, or null when the database itself is damaged. */
export const backUp = async ({ db, now }: Pick<Service, 'db' | 'now'>, dataDir: string) => {
  const folder = backupFolder(dataDir);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const file = nextBackup(dataDir, now());
  const draft = join(folder, 'draft.db');
  rmSync(draft, { force: true });
  await db.backup(draft);
  chmodSync(draft, 0o600);
  const isWhole = await checkCopy(draft);
  for (const ending of ['-wal', '-shm']) rmSync(draft + ending, { force: true });
  if (!isWhole) {
    // It must not take the place of a good one.
    rmSync(draft, { force: true });
    return null;
  }
  renameSync(draft, file);
  for (const old of backupsIn(dataDir, now()).slice(KEPT)) rmSync(old, { force: true });
  return file;
};

/** Answers how to end it. */
export const backUpDaily = (
  service: Service,
  dataDir: string,
  damaged: () => void,
): (() => Promise<void>) => {
  let running: Promise<void> | undefined;
  const look = async () => {
    const [latest] = backupsIn(dataDir, service.now());
    if (latest && Math.abs(service.now() - statSync(latest).mtimeMs) < DAY_MS) return;
    if (!(await backUp(service, dataDir))) damaged();
  };
  const start = () => {
    running ??= look()
      .catch((error: unknown) => service.log(`The backup was not made: ${error}`))
      .finally(() => {
        running = undefined;
      });
  };
  const first = setTimeout(start, FIRST_MS).unref();
  const timer = setInterval(start, LOOK_EVERY_MS).unref();
  return async () => {
    clearTimeout(first);
    clearInterval(timer);
    await running;
  };
};
