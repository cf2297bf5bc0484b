/** Where the database and its backups lie, and how a broken one gives way to the last good one. */
import { copyFileSync, existsSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { type Database, openDatabase } from '../openDatabase.ts';

/** More of them would only fill the disk. */
const DAMAGED_KEPT = 2;

export const DAY_MS = 24 * 3_600_000;

export const backupFolder = (dataDir: string): string => join(dataDir, 'backups');

/** Older backups have no number, only their time. */
const BACKUP = /^service-(?:n(\d+)-)?(\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d)\.db$/;

const timeInName = (ms: number) => new Date(ms).toISOString().slice(0, 19).replaceAll(':', '-');

const readBackups = (dataDir: string) => {
  const folder = backupFolder(dataDir);
  if (!existsSync(folder)) return [];
  return readdirSync(folder).flatMap((name) => {
    const [, number = '0', time = ''] = BACKUP.exec(name) ?? [];
    return time ? [{ file: join(folder, name), number: Number(number), time }] : [];
  });
};

/**
 * The one made last comes first. The numbers say so, since a clock may have been years ahead; where there is none,
 * a time that is still to come counts as the oldest.
 */
export const backupsIn = (dataDir: string, now: number): string[] => {
  const latest = timeInName(now + DAY_MS);
  const rank = (time: string) => (time > latest ? '' : time);
  return readBackups(dataDir)
    .sort((a, b) => b.number - a.number || rank(b.time).localeCompare(rank(a.time)))
    .map(({ file }) => file);
};

export const nextBackup = (dataDir: string, now: number): string => {
  const number = 1 + Math.max(0, ...readBackups(dataDir).map((backup) => backup.number));
  return join(backupFolder(dataDir), `service-n${number}-${timeInName(now)}.db`);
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
    .filter((name) => /^service\.damaged-\d+\.db$/.test(name) && join(dataDir, name) !== kept)
    .sort()
    .slice(0, 1 - DAMAGED_KEPT);
  for (const name of old) for (const end of ['', '-wal']) rmSync(join(dataDir, name + end), { force: true });
  return kept;
};

const restoreLatest = (dataDir: string, file: string, log: (line: string) => void) => {
  const backup = backupsIn(dataDir, Date.now()).find(isWhole);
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
