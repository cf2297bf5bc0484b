import { app } from 'electron';
import { logger } from '#main/log.ts';

const log = logger('elevated-relaunch');

const RETRY_MS = 500;
const GIVE_UP_MS = 10_000;

/** These starts replace a process that is still on its way out. */
const REPLACES = ['--elevated-relaunch', '--a11y-relaunch'];

const sleep = (ms: number) => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);

/** Whether this process is the program; any other start only wakes the first one. */
export const takeInstanceLock = (): boolean => {
  if (app.requestSingleInstanceLock()) return true;
  if (!process.argv.some((arg) => REPLACES.includes(arg))) return false;
  const end = Date.now() + GIVE_UP_MS;
  let held = false;
  while (!held && Date.now() < end) {
    sleep(RETRY_MS);
    held = app.requestSingleInstanceLock();
  }
  log.info('lock after retries:', held);
  return held;
};
