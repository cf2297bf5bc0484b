import { KEYS } from '#main/ports/keys.ts';
import type { X11Keyboard } from '#main/ports/x11/x11Keyboard.ts';
import { TYPING_KEYS } from './typingKeys.ts';

/** Questions about the keys that are down right now; null where the X server can't be asked. */
export interface X11KeyState {
  x11PasteChordGuardAvailable(): boolean;
  /** A key that would make another chord of the program's Ctrl+V, by its name. */
  x11PasteChordBlocked(): string | null;
  /** Pressed once more while it is down, the server drops it. */
  x11StepKeysDown(): ('enter' | 'tab')[];
  /** Whether a key that types something is down. */
  x11PrintableKeyDown(): boolean | null;
}

/** The letter "v". */
const PASTE_KEYSYM = 0x76;
const STEP_KEYS = ['enter', 'tab'] as const;
const KEYCODES = { first: 8, last: 255 };
const GROUPS = [0, 1, 2, 3];

/** Caps Lock and Num Lock change no chord. */
const MODIFIERS: [mask: number, name: string][] = [
  [1, 'Shift'],
  [4, 'Ctrl'],
  [8, 'Alt'],
  [0x40, 'Super'],
  [0x80, 'AltGr'],
];

const isHeld = (keys: Uint8Array, keycode: number) =>
  ((keys[keycode >> 3] ?? 0) & (1 << (keycode & 7))) !== 0;

const findPasteKeys = (keyboard: X11Keyboard): number[] => {
  const found: number[] = [];
  for (let keycode = KEYCODES.first; keycode <= KEYCODES.last; keycode += 1) {
    const types = (group: number) =>
      [0, 1].some((level) => keyboard.keysymOf(keycode, group, level) === PASTE_KEYSYM);
    if (GROUPS.some(types)) found.push(keycode);
  }
  return found;
};

export const createX11KeyState = (
  keyboard: X11Keyboard | null,
  getCurrentLayoutId: () => string,
): X11KeyState => {
  /** Looking for them takes thousands of questions: once for each layout. */
  let pasteKeys: { layoutId: string; keycodes: number[] } | null = null;

  const ask = <T>(question: (x11: X11Keyboard) => T): T | null => {
    try {
      return keyboard && question(keyboard);
    } catch {
      return null;
    }
  };

  return {
    x11PasteChordGuardAvailable: () => keyboard !== null,
    x11PasteChordBlocked: () =>
      ask((x11) => {
        const modifier = MODIFIERS.find(([mask]) => (x11.state().heldModifiers & mask) !== 0);
        if (modifier) return modifier[1];
        const layoutId = getCurrentLayoutId();
        if (pasteKeys?.layoutId !== layoutId) pasteKeys = { layoutId, keycodes: findPasteKeys(x11) };
        const held = x11.heldKeys();
        return pasteKeys.keycodes.some((keycode) => isHeld(held, keycode)) ? 'V' : null;
      }),
    x11StepKeysDown: () =>
      ask((x11) => {
        const held = x11.heldKeys();
        return STEP_KEYS.filter((key) => isHeld(held, KEYS[key].x11));
      }) ?? [],
    x11PrintableKeyDown: () =>
      ask((x11) => {
        const held = x11.heldKeys();
        return TYPING_KEYS.some((key) => isHeld(held, key.x11));
      }),
  };
};
