import { type HookKeyEvent, type KeyEchoes, keyEchoes } from './keyEchoes.ts';
import { KEYS, type KeyName } from './keys.ts';

export interface KeyStroke {
  key: KeyName;
  pressed: boolean;
}

/** One system's way to press keys. */
export interface KeyDriver {
  /** Whether keys can be sent in this session. */
  isAvailable(): boolean;
  /** The hook's code of a key, where the active layout decides which key it is. */
  hookCode?(key: KeyName): number;
  /** Absent where every letter is always at hand. */
  hasKey?(key: KeyName): boolean;
  /** Sends all strokes at once, in order, so that no key of the user comes between them. Throws on failure. */
  send(strokes: readonly KeyStroke[]): void;
}

/** Presses keys in the application in front. Everything is sent at once: pauses are the caller's. */
export interface KeySender {
  isAvailable(): boolean;
  /** A keyboard with Cyrillic letters alone has no key for the "v" of a chord. */
  hasKey(key: KeyName): boolean;
  /** In the order given. */
  release(...keys: KeyName[]): void;
  /** One chord: pressed in order and let go in the reverse order. */
  tap(...keys: KeyName[]): void;
  /** Several chords at once: no key of the user comes between them. */
  tapAll(...chords: (readonly KeyName[])[]): void;
  /** `times` single presses. */
  repeat(key: KeyName, times: number): void;
  /** True when the program itself pressed this key. Ask once for every event of the keyboard hook, in order. */
  isOwnKey(event: HookKeyEvent): boolean;
}

const stroke = (pressed: boolean) => (key: KeyName) => ({ key, pressed });

export const createKeySender = (driver: KeyDriver, echoes: KeyEchoes = keyEchoes()): KeySender => {
  const send = (strokes: readonly KeyStroke[]) => {
    if (strokes.length === 0) return;
    const codeOf = (key: KeyName) => driver.hookCode?.(key) ?? KEYS[key].hook;
    // First, since the hook runs on a thread of its own and may be faster.
    const takeBack = echoes.expect(strokes.map(({ key, pressed }) => ({ keycode: codeOf(key), pressed })));
    try {
      driver.send(strokes);
    } catch (error) {
      takeBack();
      throw error;
    }
  };
  const tapOf = (keys: readonly KeyName[]) => [
    ...keys.map(stroke(true)),
    ...[...keys].reverse().map(stroke(false)),
  ];

  return {
    isAvailable: () => driver.isAvailable(),
    hasKey: (key) => driver.hasKey?.(key) ?? true,
    release: (...keys) => send(keys.map(stroke(false))),
    tap: (...keys) => send(tapOf(keys)),
    tapAll: (...chords) => send(chords.flatMap(tapOf)),
    repeat: (key, times) => send(Array.from({ length: times }, () => tapOf([key])).flat()),
    isOwnKey: (event) => echoes.isOwn(event),
  };
};
