import { rmSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { isDamage } from './safety/dataFile.ts';

/** Two services on one folder would each answer from memory what the other has changed. */
export const lockFolder = (folder: string): (() => void) => {
  // A lock of SQLite's ends with its process, however that ends; a note with a process id would not.
  const file = join(folder, 'service.lock');
  // One that is just ending has the time for it.
  const lock = new Sqlite(file, { timeout: 2000 });
  try {
    lock.exec('BEGIN EXCLUSIVE');
  } catch (error) {
    lock.close();
    // It holds nothing, so a damaged one is no loss.
    if (isDamage(error)) {
      rmSync(file);
      return lockFolder(folder);
    }
    if ((error as { code?: unknown }).code !== 'SQLITE_BUSY') throw error;
    throw new Error(`Another service is running on ${folder}. End it first, or name another folder.`);
  }
  return () => lock.close();
};
