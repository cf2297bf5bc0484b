import { readdirSync, renameSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { logger } from '#main/log.ts';

const log = logger('resourceCache');

export class ForeignFileError extends Error {
  override message = '[resourceCache] the file belongs to another program';
}

/** The file is broken, another program's, or no database at all; no later attempt can succeed with it. */
export const isDamage = (error: unknown): boolean =>
  error instanceof ForeignFileError ||
  /^SQLITE_(CORRUPT|NOTADB)/.test(String((error as { code?: unknown } | null)?.code));

/** Makes room for a new file. The old one is kept, for whoever wants to find out what happened. */
export const setAside = (file: string): void => {
  const kept = join(dirname(file), `resources.corrupt.${Date.now()}.sqlite`);
  renameSync(file, kept);
  for (const ending of ['-wal', '-shm']) rmSync(`${file}${ending}`, { force: true });
  log.error('the snippet cache was damaged; it is kept as', kept);
};

/** The kept files hold snippets, too: they go when their owner's rows go. */
export const removeSetAside = (folder: string): void => {
  try {
    for (const name of readdirSync(folder)) {
      if (/^resources\.corrupt\.\d+\.sqlite$/.test(name)) rmSync(join(folder, name), { force: true });
    }
  } catch (error) {
    log.warn('a damaged cache file could not be removed:', error);
  }
};
