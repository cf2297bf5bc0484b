import { foreignFunctions } from '../foreignFunctions.ts';
import type { KeyDriver, KeyStroke } from '../keySender.ts';
import { KEYS, type KeyName } from '../keys.ts';

/** A physical key: its hook code and its macOS key code. */
export interface MacKey {
  hook: number;
  mac: number;
}

/** The key that types the letter on the active layout, or the fallback when that cannot be told. */
export type MacLetterKey = (letter: string, fallback: MacKey) => MacKey;

const FLAGS: Partial<Record<KeyName, number>> = {
  leftShift: 0x20000,
  rightShift: 0x20000,
  leftControl: 0x40000,
  rightControl: 0x40000,
  leftAlt: 0x80000,
  rightAlt: 0x80000,
  leftCommand: 0x100000,
  rightCommand: 0x100000,
};

export interface MacKeyEvent {
  keycode: number;
  pressed: boolean;
  /** The modifiers held with it; macOS reads them from each event. */
  flags: number;
}

/** `held` are the flags of modifiers pressed by earlier calls; it is kept up to date. */
export const macKeyEvents = (
  strokes: readonly KeyStroke[],
  keyOf: (key: KeyName) => MacKey,
  held: { flags: number },
): MacKeyEvent[] =>
  strokes.map(({ key, pressed }) => {
    const flag = FLAGS[key] ?? 0;
    held.flags = pressed ? held.flags | flag : held.flags & ~flag;
    return { keycode: keyOf(key).mac, pressed, flags: held.flags };
  });

const HID_EVENT_TAP = 0;

const bind = () => {
  const { load } = foreignFunctions();
  const graphics = load('/System/Library/Frameworks/CoreGraphics.framework/CoreGraphics');
  const foundation = load('/System/Library/Frameworks/CoreFoundation.framework/CoreFoundation');
  return {
    create: graphics.func(
      'void *CGEventCreateKeyboardEvent(void *source, uint16_t virtualKey, bool keyDown)',
    ),
    setFlags: graphics.func('void CGEventSetFlags(void *event, uint64_t flags)'),
    post: graphics.func('void CGEventPost(uint32_t tap, void *event)'),
    release: foundation.func('void CFRelease(void *object)'),
  };
};

/** Presses keys as if the user did. */
export const postMacKeys = (
  events: readonly MacKeyEvent[],
  { create, setFlags, post, release } = bind(),
): void => {
  for (const { keycode, pressed, flags } of events) {
    const event = create(null, keycode, pressed);
    if (!event) throw new Error('macOS made no key event');
    setFlags(event, flags);
    post(HID_EVENT_TAP, event);
    release(event);
  }
};

export const macKeyDriver = (letterKey: MacLetterKey = (_letter, fallback) => fallback): KeyDriver => {
  let bound: ReturnType<typeof bind> | undefined;
  const library = () => {
    bound ??= bind();
    return bound;
  };
  const held = { flags: 0 };
  const keyOf = (key: KeyName) => (key.length === 1 ? letterKey(key, KEYS[key]) : KEYS[key]);

  return {
    isAvailable() {
      try {
        return Boolean(library());
      } catch {
        return false;
      }
    },
    hookCode: (key) => keyOf(key).hook,
    send(strokes) {
      postMacKeys(macKeyEvents(strokes, keyOf, held), library());
    },
  };
};
