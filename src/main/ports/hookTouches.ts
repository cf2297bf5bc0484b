import { logger } from '../log.ts';
import type { LoadedHook } from './keyboardHook.ts';
import { isModifier, KEYS } from './keys.ts';

const log = logger('hookTouches');

/** Alone they change no text. A key without a code is none of the keyboard's. */
const SILENT = new Set<number>([
  0,
  ...Object.entries(KEYS).flatMap(([name, { hook }]) => (isModifier(name) ? [hook] : [])),
]);

/** Counts the keys and clicks from the first question on, for systems where only the keyboard hook tells of both. */
export const hookTouches = (loadHook: () => LoadedHook): (() => number) => {
  let touches = 0;
  let isListening = false;
  const listen = () => {
    isListening = true;
    const { hook } = loadHook();
    if (!hook) return;
    hook.listenToKeys({
      keydown({ keycode }) {
        if (!SILENT.has(keycode)) touches += 1;
      },
      keyup() {},
    });
    hook.listenToMouseDown(() => {
      touches += 1;
    });
    try {
      hook.start();
    } catch (error) {
      log.info('nobody tells whether the user has typed:', error);
    }
  };
  return () => {
    if (!isListening) listen();
    return touches;
  };
};
