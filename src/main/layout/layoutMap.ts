/** What each key of one keyboard layout types. */
export interface LayoutKeyEntry {
  base: string | null;
  shift: string | null;
  altgr: string | null;
  altgrShift: string | null;
  /** A dead key types nothing by itself and puts its accent on the next character. */
  deadBase: boolean;
  deadShift: boolean;
  deadAltgr: boolean;
  deadAltgrShift: boolean;
  /** The accent, alone or as a combining mark; null when it can't be told. */
  deadCharBase: string | null;
  deadCharShift: string | null;
  deadCharAltgr: string | null;
  deadCharAltgrShift: string | null;
  /** Caps Lock acts on it. */
  isAlpha: boolean;
  /** The system's own code of the key. */
  sc: number;
  /** macOS: with Command held. */
  cmd?: string | null;
}

/** By hook code, in the order of the keyboard. Built whole, then only read. */
export type LayoutMap = ReadonlyMap<number, LayoutKeyEntry>;

/** What one key types together with one set of modifiers: a text, an accent for the next character, or nothing. */
export type KeyStroke = { text: string } | { accent: string | null } | null;

export type KeyStrokes = Record<'base' | 'shift' | 'altgr' | 'altgrShift', KeyStroke>;

const textOf = (stroke: KeyStroke) => (stroke && 'text' in stroke ? stroke.text : null);
const isDead = (stroke: KeyStroke) => stroke !== null && 'accent' in stroke;
const accentOf = (stroke: KeyStroke) => (stroke && 'accent' in stroke ? stroke.accent : null);

export const layoutKeyEntry = (
  { base, shift, altgr, altgrShift }: KeyStrokes,
  sc: number,
): LayoutKeyEntry => ({
  base: textOf(base),
  shift: textOf(shift),
  altgr: textOf(altgr),
  altgrShift: textOf(altgrShift),
  deadBase: isDead(base),
  deadShift: isDead(shift),
  deadAltgr: isDead(altgr),
  deadAltgrShift: isDead(altgrShift),
  deadCharBase: accentOf(base),
  deadCharShift: accentOf(shift),
  deadCharAltgr: accentOf(altgr),
  deadCharAltgrShift: accentOf(altgrShift),
  isAlpha: /^\p{L}+$/u.test(textOf(base) ?? ''),
  sc,
});

/** Whether any of its keys types anything. */
export const isUsableLayoutMap = (map: LayoutMap | null): map is LayoutMap =>
  map !== null && [...map.values()].some(({ base, shift, altgr }) => base || shift || altgr);
