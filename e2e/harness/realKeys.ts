import { TYPING_KEYS } from '#main/layout/typingKeys.ts';
import { foreignFunctions } from '#main/ports/foreignFunctions.ts';
import type { Display } from './display.ts';

/** Keys by what a US keyboard has engraved; a layout gives them other letters, not other codes. */
const KEYCODES = new Map([
  ...TYPING_KEYS.map(({ label, x11 }) => [label === ' ' ? 'space' : label, x11] as const),
  ['escape', 9],
  ['backspace', 22],
  ['tab', 23],
  ['home', 110],
  ['enter', 36],
  ['left', 113],
  ['shift', 50],
  ['alt', 64],
  ['caps', 66],
  ['f8', 74],
  ['f9', 75],
  ['altgr', 108],
  ['menu', 135],
  ['ctrl', 37],
  ['super', 133],
]);

export interface RealKeys {
  (chord: string): number;
  down(...keys: string[]): void;
  up(...keys: string[]): void;
  /** By the number that X11 gives the key. */
  send(keycode: number, down: boolean): void;
}

/**
 * Presses keys as a keyboard does, such as "a" or "shift+a", leaves it to the layout what they type, and answers how
 * many. xdotool would go back to the first of several layouts for each key.
 */
export const openRealKeys = ({ name }: Display): RealKeys => {
  const { load } = foreignFunctions();
  const xlib = load('libX11.so.6');
  const display: unknown = xlib.func('void *XOpenDisplay(const char *name)')(name);
  const sync = xlib.func('int XSync(void *display, int discard)');
  const fakeKey = load('libXtst.so.6').func(
    'int XTestFakeKeyEvent(void *display, unsigned int keycode, int press, unsigned long delay)',
  );
  const send = (keys: string[], press: 0 | 1) => {
    for (const key of keys) fakeKey(display, KEYCODES.get(key)!, press, 0);
    sync(display, 0);
  };
  const press = (chord: string) => {
    const keys = chord.split('+');
    send(keys, 1);
    send(keys.toReversed(), 0);
    return keys.length;
  };
  return Object.assign(press, {
    send(keycode: number, down: boolean) {
      fakeKey(display, keycode, Number(down), 0);
      sync(display, 0);
    },
    down: (...keys: string[]) => send(keys, 1),
    up: (...keys: string[]) => send(keys, 0),
  });
};
