import { chmodSync, existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { backupFolder } from './dataFile.ts';

/**
 * At each start, since a backup that was put back by hand has the rights that its copy happened to get. SQLite gives
 * the files beside the database the same ones.
 */
export const keepPrivate = (dataDir: string, log: (line: string) => void): void => {
  if (process.platform === 'win32') return;
  const close = (path: string) => {
    const { mode } = statSync(path);
    if (mode & 0o077) chmodSync(path, mode & 0o700);
  };
  const filesIn = (folder: string) =>
    readdirSync(folder, { withFileTypes: true }).flatMap((entry) =>
      entry.isFile() ? [join(folder, entry.name)] : [],
    );
  try {
    close(dataDir);
    for (const file of filesIn(dataDir)) close(file);
    const backups = backupFolder(dataDir);
    if (!existsSync(backups)) return;
    close(backups);
    for (const file of filesIn(backups)) close(file);
  } catch (error) {
    log(`Other users of this computer may be able to read ${dataDir}: ${error}`);
  }
};
