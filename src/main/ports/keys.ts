/** The keys that the program presses by itself, with the code that each system and the keyboard hook use. */
interface KeyCodes {
  /** The key's code as the keyboard hook reports it. */
  hook: number;
  /** X11 keycode. */
  x11: number;
  /** Windows virtual key. */
  windows: number;
  /** macOS virtual key code. */
  mac: number;
}

export const KEYS = {
  backspace: { hook: 14, x11: 22, windows: 0x08, mac: 51 },
  tab: { hook: 15, x11: 23, windows: 0x09, mac: 48 },
  enter: { hook: 28, x11: 36, windows: 0x0d, mac: 36 },
  escape: { hook: 1, x11: 9, windows: 0x1b, mac: 53 },
  space: { hook: 57, x11: 65, windows: 0x20, mac: 49 },
  insert: { hook: 0x0e52, x11: 118, windows: 0x2d, mac: 114 },
  delete: { hook: 0x0e53, x11: 119, windows: 0x2e, mac: 117 },
  home: { hook: 0x0e47, x11: 110, windows: 0x24, mac: 115 },
  end: { hook: 0x0e4f, x11: 115, windows: 0x23, mac: 119 },
  left: { hook: 0xe04b, x11: 113, windows: 0x25, mac: 123 },
  right: { hook: 0xe04d, x11: 114, windows: 0x27, mac: 124 },
  up: { hook: 0xe048, x11: 111, windows: 0x26, mac: 126 },
  down: { hook: 0xe050, x11: 116, windows: 0x28, mac: 125 },
  leftShift: { hook: 42, x11: 50, windows: 0xa0, mac: 56 },
  leftControl: { hook: 29, x11: 37, windows: 0xa2, mac: 59 },
  leftAlt: { hook: 56, x11: 64, windows: 0xa4, mac: 58 },
  leftCommand: { hook: 0x0e5b, x11: 133, windows: 0x5b, mac: 55 },
  rightShift: { hook: 54, x11: 62, windows: 0xa1, mac: 60 },
  rightControl: { hook: 0x0e1d, x11: 105, windows: 0xa3, mac: 62 },
  rightAlt: { hook: 0x0e38, x11: 108, windows: 0xa5, mac: 61 },
  rightCommand: { hook: 0x0e5c, x11: 134, windows: 0x5c, mac: 54 },
  // Letters: the place on a US keyboard. The systems' senders look for the key that types the letter now.
  a: { hook: 30, x11: 38, windows: 0x41, mac: 0 },
  b: { hook: 48, x11: 56, windows: 0x42, mac: 11 },
  c: { hook: 46, x11: 54, windows: 0x43, mac: 8 },
  d: { hook: 32, x11: 40, windows: 0x44, mac: 2 },
  e: { hook: 18, x11: 26, windows: 0x45, mac: 14 },
  f: { hook: 33, x11: 41, windows: 0x46, mac: 3 },
  g: { hook: 34, x11: 42, windows: 0x47, mac: 5 },
  h: { hook: 35, x11: 43, windows: 0x48, mac: 4 },
  i: { hook: 23, x11: 31, windows: 0x49, mac: 34 },
  j: { hook: 36, x11: 44, windows: 0x4a, mac: 38 },
  k: { hook: 37, x11: 45, windows: 0x4b, mac: 40 },
  l: { hook: 38, x11: 46, windows: 0x4c, mac: 37 },
  m: { hook: 50, x11: 58, windows: 0x4d, mac: 46 },
  n: { hook: 49, x11: 57, windows: 0x4e, mac: 45 },
  o: { hook: 24, x11: 32, windows: 0x4f, mac: 31 },
  p: { hook: 25, x11: 33, windows: 0x50, mac: 35 },
  q: { hook: 16, x11: 24, windows: 0x51, mac: 12 },
  r: { hook: 19, x11: 27, windows: 0x52, mac: 15 },
  s: { hook: 31, x11: 39, windows: 0x53, mac: 1 },
  t: { hook: 20, x11: 28, windows: 0x54, mac: 17 },
  u: { hook: 22, x11: 30, windows: 0x55, mac: 32 },
  v: { hook: 47, x11: 55, windows: 0x56, mac: 9 },
  w: { hook: 17, x11: 25, windows: 0x57, mac: 13 },
  x: { hook: 45, x11: 53, windows: 0x58, mac: 7 },
  y: { hook: 21, x11: 29, windows: 0x59, mac: 16 },
  z: { hook: 44, x11: 52, windows: 0x5a, mac: 6 },
  // On X11 alone, and on no keyboard.
  gate: { hook: 107, x11: 202, windows: 0, mac: 0 },
  // Only as parts of hotkeys.
  f1: { hook: 59, x11: 67, windows: 0x70, mac: 122 },
  f2: { hook: 60, x11: 68, windows: 0x71, mac: 120 },
  f3: { hook: 61, x11: 69, windows: 0x72, mac: 99 },
  f4: { hook: 62, x11: 70, windows: 0x73, mac: 118 },
  f5: { hook: 63, x11: 71, windows: 0x74, mac: 96 },
  f6: { hook: 64, x11: 72, windows: 0x75, mac: 97 },
  f7: { hook: 65, x11: 73, windows: 0x76, mac: 98 },
  f8: { hook: 66, x11: 74, windows: 0x77, mac: 100 },
  f9: { hook: 67, x11: 75, windows: 0x78, mac: 101 },
  f10: { hook: 68, x11: 76, windows: 0x79, mac: 109 },
  f11: { hook: 87, x11: 95, windows: 0x7a, mac: 103 },
  f12: { hook: 88, x11: 96, windows: 0x7b, mac: 111 },
} as const satisfies Record<string, KeyCodes>;

export type KeyName = keyof typeof KEYS;

/** By its name: such a key types nothing by itself. */
export const isModifier = (name: string): boolean => /^(left|right)(Shift|Control|Alt|Command)$/.test(name);
