import { keysymToUnicode } from './keysymToUnicode.ts';
import { type KeyStroke, type LayoutKeyEntry, type LayoutMap, layoutKeyEntry } from './layoutMap.ts';
import { TYPING_KEYS } from './typingKeys.ts';

const FIRST_DEAD_KEYSYM = 0xfe50;
const LAST_DEAD_KEYSYM = 0xfe93;
const UNICODE_KEYSYM = 0x1000000;

/** The accents of the dead keysyms in their order. */
const ACCENTS = [
  ...['`', '´', '^', '~', '¯', '˘', '˙', '¨', '°', '˝', 'ˇ', '¸', '˛'],
  ...['\u0345', '\u3099', '\u309a', '\u0323', '\u0309', '\u031b', '\u0335', '\u0313', '\u0314', '\u030f'],
  ...['\u0325', '\u0331', '\u032d', '\u0330', '\u032e', '\u0324', '\u0311', '\u0326'],
];

export const strokeOf = (keysym: number): KeyStroke => {
  if (keysym === 0) return null;
  if (keysym >= FIRST_DEAD_KEYSYM && keysym <= LAST_DEAD_KEYSYM) {
    return { accent: ACCENTS[keysym - FIRST_DEAD_KEYSYM] ?? null };
  }
  const codePoint = keysymToUnicode(keysym);
  if (codePoint === 0) return null;
  const text = String.fromCodePoint(codePoint);
  const isMark = keysym >= UNICODE_KEYSYM && codePoint >= 0x300 && codePoint <= 0x36f;
  return isMark ? { accent: text } : { text };
};

const COMPOSE_KEYSYM = 0xff20;
/** The keys that people give this meaning: Alt, Windows, Menu, Ctrl, Caps Lock, "<>", Pause, Print, Scroll Lock, Insert. */
const COMPOSE_CANDIDATES: readonly (readonly [x11: number, hook: number])[] = [
  [108, 0x0e38],
  [133, 0x0e5b],
  [134, 0x0e5c],
  [135, 0x0e5d],
  [37, 0x1d],
  [105, 0x0e1d],
  [66, 0x3a],
  [94, 0x56],
  [127, 0x0e45],
  [107, 0x0e37],
  [78, 0x46],
  [118, 0x0e52],
];

export const readComposeKeys = (keysymOf: KeysymOf): ReadonlySet<number> =>
  new Set(
    COMPOSE_CANDIDATES.filter(([x11]) =>
      [0, 1].some((level) => keysymOf(x11, 0, level) === COMPOSE_KEYSYM),
    ).map(([, hook]) => hook),
  );

/** Escape, Backspace, Tab, left Ctrl, left Alt, Caps Lock. */
const MOVABLE_KEYS: readonly (readonly [x11: number, hook: number, keysym: number])[] = [
  [9, 0x01, 0xff1b],
  [22, 0x0e, 0xff08],
  [23, 0x0f, 0xff09],
  [37, 0x1d, 0xffe3],
  [64, 0x38, 0xffe9],
  [66, 0x3a, 0xffe5],
];

/** By hook code: the key that each of them acts as, where that is another one. */
export const readMovedKeys = (keysymOf: KeysymOf): ReadonlyMap<number, number> =>
  new Map(
    MOVABLE_KEYS.flatMap(([x11, hook]) => {
      const keysym = keysymOf(x11, 0, 0);
      const acts = MOVABLE_KEYS.find(([, , own]) => own === keysym)?.[1] ?? hook;
      return acts === hook ? [] : [[hook, acts] as const];
    }),
  );

export type KeysymOf = (keycode: number, group: number, level: number) => number;

const GROUPS = 4;

/** A key with fewer groups than the keyboard starts again with its first one, as the space bar does. */
const groupOfKey = (keycode: number, group: number, keysymOf: KeysymOf): number => {
  let groups = GROUPS;
  while (groups > 1 && keysymOf(keycode, groups - 1, 0) === 0) groups -= 1;
  return group % groups;
};

/** ISO_Level3_Shift, and the two that latch and lock it. */
const LEVEL_3 = [0xfe03, 0xfe04, 0xfe05];
/**
 * The keys that people make AltGr: Alt, Windows, Menu, right Ctrl, Caps Lock, "\\", "<>", the keypad's Enter. Every layout
 * has one more, which no keyboard has.
 */
const LEVEL_3_CANDIDATES = [108, 64, 133, 134, 135, 105, 66, 51, 94, 104];

/** The keysyms that each key of the typing block has at the levels which the user can reach: four with AltGr, else two. */
export const readX11Keysyms = (group: number, keysymOf: KeysymOf): number[][] => {
  const ownGroup = (keycode: number) => (group === 0 ? 0 : groupOfKey(keycode, group, keysymOf));
  const hasAltGr = LEVEL_3_CANDIDATES.some((keycode) =>
    LEVEL_3.includes(keysymOf(keycode, ownGroup(keycode), 0)),
  );
  const levels = hasAltGr ? [0, 1, 2, 3] : [0, 1];
  return TYPING_KEYS.map(({ x11 }) => levels.map((level) => keysymOf(x11, ownGroup(x11), level)));
};

export const buildX11LayoutMap = (keysyms: number[][]): LayoutMap =>
  new Map(
    TYPING_KEYS.map(({ hook, x11 }, index): [number, LayoutKeyEntry] => {
      const [base = null, shift = null, altgr = null, altgrShift = null] = keysyms[index]!.map(strokeOf);
      return [hook, layoutKeyEntry({ base, shift, altgr, altgrShift }, x11)];
    }),
  );
