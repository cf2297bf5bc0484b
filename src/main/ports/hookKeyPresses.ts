import { logger } from '../log.ts';
import type { ForegroundWindow } from './foregroundWindow.ts';
import type { LoadedHook } from './keyboardHook.ts';
import type { CountedKeyPresses } from './keyPresses.ts';
import { KEYS } from './keys.ts';

const log = logger('hookKeyPresses');

/** Function keys type nothing, and a hotkey that is held repeats. */
const SILENT = new Set<number>(
  Object.entries(KEYS).flatMap(([name, { hook }]) => (/^f\d+$/.test(name) ? [hook] : [])),
);

/** For systems where only the keyboard hook tells of keys. It runs on, like that of typed triggers. */
export const hookKeyPresses = (
  loadHook: () => LoadedHook,
  { foregroundIsExactWindow }: Pick<ForegroundWindow, 'foregroundIsExactWindow'>,
): CountedKeyPresses => {
  let presses = 0;
  let detach = () => {};
  const stop = () => {
    detach();
    detach = () => {};
  };
  return {
    countIn(target) {
      stop();
      presses = 0;
      const { hook } = loadHook();
      if (!hook) return;
      detach = hook.listenToKeys({
        keydown({ keycode }) {
          if (!SILENT.has(keycode) && foregroundIsExactWindow(target) !== false) presses += 1;
        },
        keyup() {},
      });
      try {
        hook.start();
      } catch (error) {
        log.info('nobody tells whether the user types on:', error);
      }
    },
    stop,
    count: () => presses,
  };
};
