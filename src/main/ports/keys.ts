/** The keys that the program presses by itself, with the code that each system and the keyboard hook use. */
interface KeyCodes {
  /** As the keyboard hook reports it. */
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
  c: { hook: 46, x11: 54, windows: 0x43, mac: 8 },
  v: { hook: 47, x11: 55, windows: 0x56, mac: 9 },
  w: { hook: 17, x11: 25, windows: 0x57, mac: 13 },
} as const satisfies Record<string, KeyCodes>;

export type KeyName = keyof typeof KEYS;
