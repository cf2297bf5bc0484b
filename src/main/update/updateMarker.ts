import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { logger } from '#main/log.ts';

const log = logger('UPDATER');

export interface UpdateMarker {
  write(): void;
  remove(): void;
}

/** Lies in the data folder from the moment an installation begins until the next start. */
export const updateMarkerIn = (folder: string): UpdateMarker => {
  const path = join(folder, '.zq-autoupdate-marker');
  return {
    write() {
      try {
        mkdirSync(dirname(path), { recursive: true });
        writeFileSync(path, String(Date.now()));
        log.info('wrote auto-update marker', path);
      } catch (error) {
        log.warn('failed to write auto-update marker', error);
      }
    },
    remove() {
      try {
        rmSync(path, { force: true });
      } catch (error) {
        log.warn('failed to remove stale auto-update marker', error);
      }
    },
  };
};
