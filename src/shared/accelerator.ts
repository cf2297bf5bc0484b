/** Reads texts such as "CommandOrControl+Shift+K" as X11 knows keys. */

export const SHIFT = 1;
export const CONTROL = 4;
export const ALT = 8;
export const SUPER = 64;

const MODIFIERS: Record<string, number> = {
  shift: SHIFT,
  control: CONTROL,
  ctrl: CONTROL,
  commandorcontrol: CONTROL,
  cmdorctrl: CONTROL,
  alt: ALT,
  option: ALT,
  super: SUPER,
  meta: SUPER,
  command: SUPER,
  cmd: SUPER,
};

const KEYS: Record<string, number> = {
  plus: 0x2b,
  space: 0x20,
  backspace: 0xff08,
  tab: 0xff09,
  return: 0xff0d,
  enter: 0xff0d,
  escape: 0xff1b,
  esc: 0xff1b,
  delete: 0xffff,
  home: 0xff50,
  left: 0xff51,
  up: 0xff52,
  right: 0xff53,
  down: 0xff54,
  pageup: 0xff55,
  pagedown: 0xff56,
  end: 0xff57,
  printscreen: 0xff61,
  insert: 0xff63,
  numlock: 0xff7f,
  capslock: 0xffe5,
  scrolllock: 0xff14,
  numadd: 0xffab,
  numsub: 0xffad,
  numdec: 0xffae,
  numdiv: 0xffaf,
  nummult: 0xffaa,
  mediaplaypause: 0x1008ff14,
  medianexttrack: 0x1008ff17,
  mediaprevioustrack: 0x1008ff16,
  mediastop: 0x1008ff15,
  volumeup: 0x1008ff13,
  volumedown: 0x1008ff11,
  volumemute: 0x1008ff12,
};
const F1 = 0xffbe;
const NUMPAD_0 = 0xffb0;

const keysymOf = (name: string): number | undefined => {
  if (name.length === 1) return name.charCodeAt(0);
  const [, functionKey] = /^f(\d{1,2})$/.exec(name) ?? [];
  if (functionKey) return F1 + Number(functionKey) - 1;
  const [, digit] = /^num(\d)$/.exec(name) ?? [];
  if (digit) return NUMPAD_0 + Number(digit);
  return KEYS[name];
};

export interface KeyChord {
  modifiers: number;
  keysym: number;
}

/** Answers undefined for what names no key. */
export const readAccelerator = (text: string): KeyChord | undefined => {
  // The key may itself be the sign between the parts.
  const parts = text.toLowerCase().replace(/\+\+$/, '+plus').split('+');
  const keysym = keysymOf(parts.pop() ?? '');
  const modifiers = parts.map((name) => MODIFIERS[name.trim()]);
  if (keysym === undefined || modifiers.includes(undefined)) return undefined;
  return { keysym, modifiers: modifiers.reduce<number>((all, one) => all | one!, 0) };
};

const F35 = F1 + 34;
const MEDIA = 0x1008_0000;

/** Whether a text names keys that can be taken from all applications without anybody missing them in typing. */
export const canBeHotkey = (text: string): boolean => {
  const chord = readAccelerator(text);
  if (!chord) return false;
  const { keysym, modifiers } = chord;
  return (modifiers & ~SHIFT) !== 0 || (keysym >= F1 && keysym <= F35) || keysym > MEDIA;
};

const partsOf = (text: string) => text.toLowerCase().replace(/\s/g, '').split('+').toSorted().join('+');

/** In whatever order and case they are written. */
export const isSameHotkey = (one: string | null | undefined, other: string | null | undefined): boolean =>
  Boolean(one && other) && partsOf(one!) === partsOf(other!);
