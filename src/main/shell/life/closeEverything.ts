import { app, BrowserWindow, globalShortcut } from 'electron';
import { logger } from '#main/log.ts';
import { runSteps } from '#main/runSteps.ts';
import { quitState } from '#main/shell/quitting.ts';
import { deepClearTouchBars, markQuittingOrUpdating } from '#main/shell/windows/touchBars.ts';

const log = logger('quit');

const destroyWindows = () => {
  for (const window of BrowserWindow.getAllWindows()) {
    for (const event of ['close', 'blur', 'minimize'] as const) window.removeAllListeners(event);
    window.destroy();
  }
};

interface StoppableMatcher {
  disable(): void;
  /** Answers whether the native hook still runs. */
  shutdown(options: { skipNativeStop: boolean }): boolean;
}

/** Lets go of the keyboard, the shortcuts and the windows. */
export const closeEverything = (matcher: StoppableMatcher): void => {
  let hookRuns = false;
  runSteps(log, {
    touchBars: () => {
      markQuittingOrUpdating();
      deepClearTouchBars();
    },
    matcher: () => {
      // The matcher's watchdog would else start the hook once more.
      matcher.disable();
      // Stopping its hook can hang macOS.
      hookRuns = matcher.shutdown({ skipNativeStop: process.platform === 'darwin' });
    },
    shortcuts: () => globalShortcut.unregisterAll(),
    // The updater closes them itself, and must get as far as starting the new version.
    windows: () => quitState.isQuittingForUpdate || destroyWindows(),
  });
  if (!hookRuns || quitState.isQuittingForUpdate) return;
  log.info('exiting now: the native hook is still armed');
  app.exit(0);
};
