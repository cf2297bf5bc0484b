import { spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { app } from 'electron';
import { logger } from '#main/log.ts';

const log = logger('startup');

/** Notes for the next process only; they must not travel on to the one after it. */
const ONE_TIME_NOTES = ['--a11y-relaunch-reason=', '--a11y-relaunch-via='];

const startDetached = (file: string, args: string[]) =>
  new Promise<void>((resolve, reject) => {
    const child = spawn(file, args, { detached: true, stdio: 'ignore' });
    child.once('error', reject);
    child.once('spawn', () => {
      child.unref();
      resolve();
    });
  });

/** Starts the program anew with more arguments and ends this process; answers false when it could not. */
export const relaunchWithArgs = async (extraArgs: string[]): Promise<boolean> => {
  const args = [
    ...process.argv.slice(1).filter((arg) => !ONE_TIME_NOTES.some((note) => arg.startsWith(note))),
    ...extraArgs,
  ];
  const held = app.hasSingleInstanceLock();
  try {
    // The new process would find the lock taken and quit.
    app.releaseSingleInstanceLock();
    const { APPIMAGE } = process.env;
    if (APPIMAGE) {
      accessSync(APPIMAGE, constants.X_OK);
      await startDetached(APPIMAGE, args);
    } else if (process.platform === 'linux') {
      await startDetached(process.execPath, [...process.execArgv, ...args]);
    } else {
      app.relaunch({ args });
    }
    log.info('relaunching with', extraArgs.join(' '));
    app.exit(0);
    return true;
  } catch (error) {
    log.error(`relaunch with ${extraArgs.join(' ')} failed — continuing as is:`, error);
    if (held) app.requestSingleInstanceLock();
    return false;
  }
};
