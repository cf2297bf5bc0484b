import type { X11Keyboard } from '#main/ports/x11/x11Keyboard.ts';
import type { LayoutMap } from './layoutMap.ts';
import { TYPING_KEYS } from './typingKeys.ts';
import { buildX11LayoutMap, type KeysymOf, readX11Keysyms } from './x11LayoutMap.ts';

/** What the typing block types alone, with Shift, AltGr and both, as X11 has it. "␀" is nothing, a mark a dead key. */
const LAYOUTS = {
  us: [
    "1234567890-=qwertyuiop[]asdfghjkl;'`\\zxcvbnm,./ ",
    '!@#$%^&*()_+QWERTYUIOP{}ASDFGHJKL:"~|ZXCVBNM<>? ',
  ],
  de: [
    '1234567890ß\u0301qwertzuiopü+asdfghjklöä\u0302#yxcvbnm,.- ',
    '!"§$%&/()=?\u0300QWERTZUIOPÜ*ASDFGHJKLÖÄ°\'YXCVBNM;:_ ',
    '¹²³¼½¬{[]}\\\u0327@ſ€¶ŧ←↓→øþ\u0308~æſðđŋħ\u0323ĸł\u030b\u0302’»«¢„“”µ·…–␀',
    '¡⅛£¤⅜⅝⅞™±°¿\u0328Ω§€®Ŧ¥↑ıØÞ\u030a¯ÆẞÐªŊĦ\u0307&Ł\u0323\u030c″\u0306›‹©‚‘’º×÷—␀',
  ],
  fr: [
    '&é"\'(-è_çà)=azertyuiop\u0302$qsdfghjklmù²*wxcvbn,;:! ',
    '1234567890°+AZERTYUIOP\u0308£QSDFGHJKLM%~µWXCVBN?./§ ',
  ],
  cz: [
    '+ěščřžýáíé=\u0301qwertzuiopú)asdfghjklů§;\u0308yxcvbnm,.- ',
    '1234567890%\u030cQWERTZUIOP/(ASDFGHJKL"!\u030a\'YXCVBNM?:_ ',
  ],
  ru: [
    '1234567890-=йцукенгшщзхъфывапролджэё\\ячсмитьбю. ',
    '!"№;%:?*()_+ЙЦУКЕНГШЩЗХЪФЫВАПРОЛДЖЭЁ/ЯЧСМИТЬБЮ, ',
  ],
  tr: [
    '1234567890*-qwertyuıopğüasdfghjklşi",zxcvbnmöç. ',
    "!'^+%&/()=?_QWERTYUIOPĞÜASDFGHJKLŞİé;ZXCVBNMÖÇ: ",
  ],
  /** Hebrew; its letters stand here as escapes, for they would turn the line around. */
  il: [
    "1234567890-=/'\u05e7\u05e8\u05d0\u05d8\u05d5\u05df\u05dd\u05e4][\u05e9\u05d3\u05d2\u05db\u05e2\u05d9\u05d7\u05dc\u05da\u05e3,;\\\u05d6\u05e1\u05d1\u05d4\u05e0\u05de\u05e6\u05ea\u05e5. ",
    '!@#$%^&*)(_+QWERTYUIOP}{ASDFGHJKL:"~|ZXCVBNM><? ',
  ],
  none: [],
} satisfies Record<string, string[]>;

export type FakeLayoutName = keyof typeof LAYOUTS;

const RIGHT_ALT = 108;
const ALTGR_KEYSYM = 0xfe03;

const keysymIn = (name: FakeLayoutName, keycode: number, level: number): number => {
  const levels: readonly string[] = LAYOUTS[name];
  if (keycode === RIGHT_ALT) return levels.length > 2 ? ALTGR_KEYSYM : 0;
  const char = levels[level]?.[TYPING_KEYS.findIndex(({ x11 }) => x11 === keycode)] ?? '␀';
  const codePoint = char === '␀' ? 0 : char.codePointAt(0)!;
  return codePoint > 0xff ? 0x1000000 + codePoint : codePoint;
};

/** The layout as X11 reads it. */
export const fakeLayoutMap = (name: FakeLayoutName): LayoutMap =>
  buildX11LayoutMap(readX11Keysyms(0, (keycode, _group, level) => keysymIn(name, keycode, level)));

/** An X server's keyboard with these layouts; a user changes them with `use`. */
export const fakeX11Keyboard = (...first: FakeLayoutName[]) => {
  const changes = { keys: false, state: false };
  const state = { group: 0, heldModifiers: 0, lockedModifiers: 0 };
  const held = new Uint8Array(32);
  const rules = { names: null as string[] | null };
  let layouts = first;
  const keysymOf: KeysymOf = (keycode, group, level) => {
    const name = layouts[group];
    return name ? keysymIn(name, keycode, level) : 0;
  };
  const use = (...names: FakeLayoutName[]) => {
    layouts = names;
    rules.names = ['evdev', 'pc105', names.join(), '', ''];
    changes.keys = true;
  };
  use(...first);
  return {
    use,
    held,
    setState(next: Partial<typeof state>) {
      Object.assign(state, next);
      changes.state = true;
    },
    readChanges() {
      const answer = { ...changes };
      Object.assign(changes, { keys: false, state: false });
      return answer;
    },
    state: () => state,
    keysymOf,
    rulesNames: () => rules.names,
    heldKeys: () => held,
  } satisfies X11Keyboard & Record<string, unknown>;
};
