/** What each key of the hook means for the typed text. */

export const HOOK_KEYS = {
  backspace: 14,
  tab: 15,
  leftCtrl: 29,
  leftAlt: 56,
  space: 57,
  capsLock: 58,
  rightAlt: 3640,
} as const;

export interface KeySets {
  /** Keys that move the caret or leave the field: the word ends. */
  hardResetKeys: ReadonlySet<number>;
  /** The keys among them that also insert a character. */
  delimiterInsertKeys: ReadonlySet<number>;
  popupKeys: ReadonlyMap<number, 'tab' | 'esc' | 'up' | 'down'>;
  enterKeys: ReadonlySet<number>;
  escapeKeys: ReadonlySet<number>;
  numpadCharKeys: ReadonlyMap<number, string>;
  editResetKeys: ReadonlySet<number>;
  modifierKeys: ReadonlySet<number>;
  resetKeys: ReadonlySet<number>;
  neutralKeys: ReadonlySet<number>;
  functionKeys: ReadonlyMap<number, number>;
  usFallbackTable: ReadonlyMap<number, string>;
}

/** The shifted layer of the fallback table lies this far above the other. */
export const SHIFTED = 65536;

const ARROWS_AND_PAGES = [
  'ArrowLeft',
  'ArrowRight',
  'ArrowUp',
  'ArrowDown',
  'Home',
  'End',
  'PageUp',
  'PageDown',
];
/** By the keyboard hook's numbers, which are also Linux's. */
export const SHIFT_KEYS: ReadonlySet<number> = new Set([42, 54]);
const MODIFIERS = ['Shift', 'ShiftRight', 'Ctrl', 'CtrlRight', 'Alt', 'AltRight', 'Meta', 'MetaRight'];
const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';
const SHIFTED_DIGITS = ')!@#$%^&*(';

const US_SYMBOLS: Record<string, string> = {
  Semicolon: ';:',
  Equal: '=+',
  Comma: ',<',
  Minus: '-_',
  Period: '.>',
  Slash: '/?',
  Backquote: '`~',
  BracketLeft: '[{',
  Backslash: '\\|',
  BracketRight: ']}',
  Quote: '\'"',
  Space: '  ',
};

/**
 * Keys that type on some keyboards and that no layout map covers: the one beside the left Shift of European
 * keyboards, and those that only Japanese and Brazilian ones have.
 */
const UNMAPPED_TYPING_KEYS = [0x56, 0x0e46, 0x70, 0x73, 0x77, 0x79, 0x7b, 0x7d, 0x7e];

export const buildKeySets = (keyCodes: Readonly<Record<string, number>>): KeySets => {
  const entries = <T>(pairs: (readonly [string, T])[]) =>
    pairs.flatMap(([name, value]) => {
      const code = keyCodes[name];
      return code === undefined ? [] : [[code, value] as const];
    });
  const codes = (names: string[]) => entries(names.map((name) => [name, true])).map(([code]) => code);

  const functionKeys = new Map(
    entries(Array.from({ length: 24 }, (_, index) => [`F${index + 1}`, index + 1] as const)),
  );
  return {
    hardResetKeys: new Set(
      codes([
        'Enter',
        'Escape',
        'Tab',
        'NumpadEnter',
        ...ARROWS_AND_PAGES,
        ...ARROWS_AND_PAGES.map((name) => `Numpad${name}`),
      ]),
    ),
    delimiterInsertKeys: new Set(codes(['Enter', 'Tab', 'NumpadEnter'])),
    popupKeys: new Map(
      entries([
        ['Tab', 'tab'],
        ['Escape', 'esc'],
        ['ArrowUp', 'up'],
        ['ArrowDown', 'down'],
        ['NumpadArrowUp', 'up'],
        ['NumpadArrowDown', 'down'],
      ] as const),
    ),
    enterKeys: new Set(codes(['Enter', 'NumpadEnter'])),
    escapeKeys: new Set(codes(['Escape'])),
    numpadCharKeys: new Map([
      ...entries(Array.from({ length: 10 }, (_, digit) => [`Numpad${digit}`, String(digit)] as const)),
      ...entries([
        ['NumpadAdd', '+'],
        ['NumpadSubtract', '-'],
        ['NumpadMultiply', '*'],
        ['NumpadDivide', '/'],
      ]),
    ]),
    editResetKeys: new Set(codes(['NumpadDecimal', 'NumpadInsert', 'NumpadDelete', 'Insert', 'Delete'])),
    modifierKeys: new Set(codes(MODIFIERS)),
    resetKeys: new Set([...functionKeys.keys(), ...UNMAPPED_TYPING_KEYS]),
    neutralKeys: new Set(codes([...MODIFIERS, 'CapsLock', 'NumLock', 'ScrollLock', 'PrintScreen'])),
    functionKeys,
    usFallbackTable: new Map([
      ...entries([...LETTERS].map((letter) => [letter, letter.toLowerCase()] as const)),
      ...entries([...SHIFTED_DIGITS].map((_, digit) => [String(digit), String(digit)] as const)),
      ...entries(Object.entries(US_SYMBOLS).map(([name, [plain = '']]) => [name, plain] as const)),
      ...entries(Object.entries(US_SYMBOLS).map(([name, [, shifted = '']]) => [name, shifted] as const)).map(
        ([code, char]) => [code + SHIFTED, char] as const,
      ),
      ...entries([...SHIFTED_DIGITS].map((char, digit) => [String(digit), char] as const)).map(
        ([code, char]) => [code + SHIFTED, char] as const,
      ),
    ]),
  };
};
