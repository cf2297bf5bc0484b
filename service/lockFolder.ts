import { join } from 'node:path';
import Sqlite from 'better-sqlite3';

/** Two services on one folder would each answer from memory what the other has changed. */
export const lockFolder = (folder: string): (() => void) => {
  // A lock of SQLite's ends with its process, however that ends; a note with a process id would not.
  const lock = new Sqlite(join(folder, 'service.lock'), { timeout: 0 });
  try {
    lock.exec('BEGIN EXCLUSIVE');
  } catch {
    lock.close();
    throw new Error(`Another service is running on ${folder}. End it first, or name another folder.`);
  }
  return () => lock.close();
};
