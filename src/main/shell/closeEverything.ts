import { BrowserWindow, globalShortcut } from 'electron';
import { logger } from '#main/log.ts';
import { runSteps } from './runSteps.ts';
import { deepClearTouchBars, markQuittingOrUpdating } from './touchBars.ts';

const log = logger('quit');

const destroyWindows = () => {
  for (const window of BrowserWindow.getAllWindows()) {
    for (const event of ['close', 'blur', 'minimize'] as const) window.removeAllListeners(event);
    window.destroy();
  }
};

/** What the program has taken from the system and shows on it. */
export const closeEverything = (): void =>
  runSteps(log, {
    touchBars: () => {
      markQuittingOrUpdating();
      deepClearTouchBars();
    },
    shortcuts: () => globalShortcut.unregisterAll(),
    windows: destroyWindows,
  });
