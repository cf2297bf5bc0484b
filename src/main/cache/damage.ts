import { renameSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { logger } from '#main/log.ts';

const log = logger('resourceCache');

const codeOf = (error: unknown): string => String((error as { code?: unknown } | null)?.code ?? '');

/** Only the search index is broken; it can be built anew from the rows. */
export const isIndexDamage = (error: unknown): boolean => codeOf(error) === 'SQLITE_CORRUPT_VTAB';

/** The file itself is broken or no database at all; no later attempt can succeed with it. */
export const isFileDamage = (error: unknown): boolean =>
  !isIndexDamage(error) && /^SQLITE_(CORRUPT|NOTADB)/.test(codeOf(error));

/** Makes room for a new file. The old one is kept, for whoever wants to find out what happened. */
export const setAside = (file: string): void => {
  const kept = join(dirname(file), `resources.corrupt.${Date.now()}.sqlite`);
  renameSync(file, kept);
  for (const ending of ['-wal', '-shm']) rmSync(`${file}${ending}`, { force: true });
  log.error('the snippet cache was damaged; it is kept as', kept);
};
