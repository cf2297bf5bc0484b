import { app } from 'electron';
import { logger } from '#main/log.ts';

const log = logger('elevated-relaunch');

const RETRY_MS = 500;
const GIVE_UP_MS = 10_000;

/** These starts replace a process that is still on its way out. */
const REPLACES = ['--elevated-relaunch', '--a11y-relaunch'];

/** An AppImage that was updated is started while the old version is still quitting; the updater tells it so. */
const takeUpdateSign = (): boolean => {
  const isUpdated = process.env.APPIMAGE_SILENT_INSTALL === 'true';
  // What this program starts later replaces nobody.
  delete process.env.APPIMAGE_SILENT_INSTALL;
  return isUpdated;
};

const sleep = (ms: number) => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);

/** Whether this process is the program; any other start only wakes the first one. */
export const takeInstanceLock = (): boolean => {
  const replaces = takeUpdateSign() || process.argv.some((arg) => REPLACES.includes(arg));
  if (app.requestSingleInstanceLock()) return true;
  if (!replaces) return false;
  const end = Date.now() + GIVE_UP_MS;
  let held = false;
  while (!held && Date.now() < end) {
    sleep(RETRY_MS);
    held = app.requestSingleInstanceLock();
  }
  log.info('lock after retries:', held);
  return held;
};
