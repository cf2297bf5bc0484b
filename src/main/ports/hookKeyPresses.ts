import { logger } from '../log.ts';
import type { ForegroundWindow } from './foregroundWindow.ts';
import type { HookKeyDown, LoadedHook } from './keyboardHook.ts';
import type { CountedKeyPresses } from './keyPresses.ts';
import { isModifier, KEYS, type KeyName } from './keys.ts';

const log = logger('hookKeyPresses');

/** Function keys type nothing, and a hotkey that is held repeats. */
const isSilent = (name: string) => /^f\d+$/.test(name) || isModifier(name);
const SILENT = new Set<number>(
  Object.entries(KEYS).flatMap(([name, { hook }]) => (isSilent(name) ? [hook] : [])),
);

/** A hotkey reaches no application, however often it is pressed. */
const isAgain = (event: HookKeyDown, hotkey: readonly KeyName[]) =>
  KEYS[hotkey.at(-1) ?? 'f1'].hook === event.keycode &&
  event.ctrlKey === hotkey.includes('leftControl') &&
  event.shiftKey === hotkey.includes('leftShift') &&
  event.altKey === hotkey.includes('leftAlt');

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
    countIn(target, hotkey = []) {
      stop();
      presses = 0;
      const { hook } = loadHook();
      if (!hook) return;
      detach = hook.listenToKeys({
        keydown(event) {
          if (SILENT.has(event.keycode) || isAgain(event, hotkey)) return;
          if (foregroundIsExactWindow(target) !== false) presses += 1;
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
