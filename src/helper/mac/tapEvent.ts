/** What the event tap of macOS tells, read as keys that go down and up. */
import { ALT, CONTROL, SHIFT, SUPER } from '#shared/accelerator.ts';

export const KEY_DOWN = 10;
export const KEY_UP = 11;
export const FLAGS_CHANGED = 12;

/** The modifiers' key codes: a change of the flags names the key, and its own flag says whether it is down. */
const MODIFIER_KEYS = [
  { key: 56, modifier: SHIFT, flag: 0x2 },
  { key: 60, modifier: SHIFT, flag: 0x4 },
  { key: 59, modifier: CONTROL, flag: 0x1 },
  { key: 62, modifier: CONTROL, flag: 0x2000 },
  { key: 58, modifier: ALT, flag: 0x20 },
  { key: 61, modifier: ALT, flag: 0x40 },
  { key: 55, modifier: SUPER, flag: 0x8 },
  { key: 54, modifier: SUPER, flag: 0x10 },
];

export const MODIFIERS = new Map(MODIFIER_KEYS.map(({ key, modifier }) => [key, modifier]));
const FLAG_OF = new Map(MODIFIER_KEYS.map(({ key, flag }) => [key, flag]));

/** Null for what is no press: Caps Lock and Fn tell only of what they have switched. */
export const keyOf = (type: number, key: number, flags: number): { key: number; down: boolean } | null => {
  if (type === KEY_DOWN || type === KEY_UP) return { key, down: type === KEY_DOWN };
  const flag = type === FLAGS_CHANGED ? FLAG_OF.get(key) : undefined;
  return flag === undefined ? null : { key, down: (flags & flag) !== 0 };
};
