/** Where the database and its backups lie, and how a broken one gives way to the last good one. */
import { copyFileSync, existsSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { type Database, openDatabase } from '../openDatabase.ts';

/** More of them would only fill the disk. */
const DAMAGED_KEPT = 2;

export const backupFolder = (dataDir: string): string => join(dataDir, 'backups');

/** The newest first; their names are their times. */
export const backupsIn = (dataDir: string): string[] => {
  const folder = backupFolder(dataDir);
  if (!existsSync(folder)) return [];
  return readdirSync(folder)
    .filter((name) => /^service-[\dT-]+\.db$/.test(name))
    .sort()
    .reverse()
    .map((name) => join(folder, name));
};

/** Left by a service that has met damage while it ran: the next one looks closely before it uses the file. */
const suspicionIn = (dataDir: string): string => join(dataDir, 'service.suspect');

export const isDamage = (error: unknown): boolean =>
  /^SQLITE_(CORRUPT|NOTADB)/.test(String((error as { code?: unknown } | null)?.code));

const isWhole = (file: string): boolean => {
  let db: Sqlite.Database | undefined;
  try {
    db = new Sqlite(file, { fileMustExist: true });
    return db.pragma('quick_check(1)', { simple: true }) === 'ok';
  } catch (error) {
    if (isDamage(error)) return false;
    throw error;
  } finally {
    db?.close();
  }
};

const dropLogs = (file: string) => {
  // They belong to the file that was here before, and would spoil another one.
  for (const ending of ['-wal', '-shm']) rmSync(file + ending, { force: true });
};

const setAside = (dataDir: string, file: string) => {
  const kept = join(dataDir, `service.damaged-${Date.now()}.db`);
  renameSync(file, kept);
  if (existsSync(`${file}-wal`)) renameSync(`${file}-wal`, `${kept}-wal`);
  dropLogs(file);
  const old = readdirSync(dataDir)
    .filter((name) => /^service\.damaged-\d+\.db$/.test(name))
    .sort()
    .slice(0, -DAMAGED_KEPT);
  for (const name of old) for (const end of ['', '-wal']) rmSync(join(dataDir, name + end), { force: true });
  return kept;
};

const restoreLatest = (dataDir: string, file: string, log: (line: string) => void) => {
  const backup = backupsIn(dataDir).find(isWhole);
  if (!backup) return false;
  dropLogs(file);
  const draft = `${file}.new`;
  copyFileSync(backup, draft);
  renameSync(draft, file);
  log(`The database comes from the backup ${backup}.`);
  return true;
};

/** Opens the database, or what can be had in its place: the last good backup, or else an empty one. */
export const openDataFile = (dataDir: string, log: (line: string) => void): Database => {
  const file = join(dataDir, 'service.db');
  const suspicion = suspicionIn(dataDir);
  if (!existsSync(file) || statSync(file).size === 0) restoreLatest(dataDir, file, log);
  else if (existsSync(suspicion) && !isWhole(file)) {
    log(`The database is damaged. It is kept as ${setAside(dataDir, file)}.`);
    restoreLatest(dataDir, file, log);
  }
  rmSync(suspicion, { force: true });
  try {
    return openDatabase(file);
  } catch (error) {
    if (!isDamage(error)) throw error;
    log(`The database can't be read. It is kept as ${setAside(dataDir, file)}.`);
    restoreLatest(dataDir, file, log);
    return openDatabase(file);
  }
};

/** The next start has to look at the whole file. */
export const suspectDataFile = (dataDir: string): void => {
  writeFileSync(suspicionIn(dataDir), '');
};
