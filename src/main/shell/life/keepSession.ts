import { existsSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { logger } from '#main/log.ts';
import { timerBag } from '#shared/timerBag.ts';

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

const ROOM_EVERY_MS = 5000;

export const whenThereIsRoom = (folder: string, comeBack: () => void): void => {
  const timers = timerBag();
  timers.every('room', ROOM_EVERY_MS, () => {
    if (!hasRoom(folder)) return;
    timers.stopAll();
    comeBack();
  });
};

/**
 * On a full disk the browser can't open the pages' storage, takes it for damaged and deletes it, and with it the
 * sign-in. So it gets none to see, and has it back at the first start with room. To be called before the browser starts.
 * Answers whether the disk is full.
 */
export const keepSession = (folder: string): boolean => {
  const storage = join(folder, 'Local Storage');
  const kept = `${storage} (kept)`;
  const isFull = !hasRoom(folder);
  try {
    if (!isFull && existsSync(kept)) {
      rmSync(storage, { recursive: true, force: true });
      renameSync(kept, storage);
    } else if (isFull && existsSync(storage) && !existsSync(kept)) {
      renameSync(storage, kept);
      log.warn('the disk is full: the session waits until there is room again');
    }
  } catch (error) {
    log.error('the session could not be kept:', error);
  }
  return isFull;
};
