import { existsSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { logger } from '#main/log.ts';

const log = logger('session');

/** What the browser and the service write while they start. */
const ROOM_BYTES = 1_000_000;

const hasRoom = (folder: string): boolean => {
  const probe = join(folder, 'room.tmp');
  try {
    writeFileSync(probe, Buffer.alloc(ROOM_BYTES));
    return true;
  } catch (error) {
    return !['ENOSPC', 'EDQUOT'].includes(String((error as NodeJS.ErrnoException).code));
  } finally {
    rmSync(probe, { force: true });
  }
};

/**
 * On a full disk the browser can't open the pages' storage, takes it for damaged and deletes it, and with it the
 * sign-in. So it gets none to see, and has it back at the first start with room. To be called before the browser starts.
 */
export const keepSession = (folder: string): void => {
  const storage = join(folder, 'Local Storage');
  const kept = `${storage} (kept)`;
  try {
    if (!existsSync(storage) && !existsSync(kept)) return;
    const isKept = existsSync(kept);
    if (hasRoom(folder) !== isKept) return;
    if (isKept) {
      rmSync(storage, { recursive: true, force: true });
      renameSync(kept, storage);
    } else {
      renameSync(storage, kept);
      log.warn('the disk is full: nobody is signed in until there is room again');
    }
  } catch (error) {
    log.error('the session could not be kept:', error);
  }
};
