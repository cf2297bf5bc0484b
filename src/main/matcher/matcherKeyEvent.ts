import type { HookKeyDown } from '#main/ports/keyboardHook.ts';

/** What a key does to the typed text, as the native helper's keys are sorted. */
export type HelperKeyKind = 'printable' | 'backspace' | 'reset' | 'hardreset' | 'hardreset-insert';

/** One key down. The marked fields come with the native helper's events only; their `keycode` is -1. */
export interface MatcherKeyEvent extends HookKeyDown {
  __waylandKind?: HelperKeyKind;
  /** Linux input key code. */
  __waylandEvdev?: number;
  __waylandChar?: string;
  __waylandDead?: boolean;
  __waylandDeadMark?: string;
  __altgr?: boolean;
}

/** A key as the native helper reports it where it reads the input devices itself. */
export interface HelperKeyEvent {
  /** Linux input key code. */
  evdev: number;
  down: boolean;
  repeat?: boolean;
  shift?: boolean;
  ctrl?: boolean;
  alt?: boolean;
  super?: boolean;
  altgr?: boolean;
  utf8?: string;
  dead?: boolean;
  deadMark?: string;
}

/** Linux input key codes. */
export const EVDEV = {
  escape: 1,
  backspace: 14,
  tab: 15,
  enter: 28,
  space: 57,
  up: 103,
  down: 108,
} as const;

const KEYPAD_ENTER = 96;
const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);

const INSERTING_KEYS = new Set<number>([EVDEV.enter, EVDEV.tab, KEYPAD_ENTER]);
/** Escape, and Home to Page Down with the arrows between them. */
const HARD_KEYS = new Set<number>([EVDEV.escape, ...range(102, 109)]);
/** Insert, Delete and the function keys. */
const RESET_KEYS = new Set<number>([110, 111, ...range(59, 68), 87, 88, ...range(183, 194)]);
/** The keypad without Num Lock moves the caret; Menu and Pause may do anything. */
const TEXTLESS_KEYS = new Set<number>([...range(71, 83), 119, 127]);

/** Modifiers and locks: alone they change nothing. */
export const NEUTRAL_HELPER_KEYS: ReadonlySet<number> = new Set([
  29, 42, 54, 56, 58, 69, 70, 97, 99, 100, 125, 126,
]);

const kindOf = ({ evdev, utf8, dead }: HelperKeyEvent): HelperKeyKind => {
  if (evdev === EVDEV.backspace) return 'backspace';
  if (INSERTING_KEYS.has(evdev)) return 'hardreset-insert';
  if (HARD_KEYS.has(evdev)) return 'hardreset';
  if (RESET_KEYS.has(evdev)) return 'reset';
  return TEXTLESS_KEYS.has(evdev) && !utf8 && !dead ? 'hardreset' : 'printable';
};

/** Null for a key that changes nothing: its release, or a letter that repeats while it is held. */
export const fromHelperKey = (event: HelperKeyEvent): MatcherKeyEvent | null => {
  if (!event.down) return null;
  let kind = kindOf(event);
  const dead = event.dead === true;
  if (event.repeat) {
    if (kind === 'printable' && !dead) return null;
    // How many characters a held key typed or removed can't be followed.
    if (kind === 'printable' || kind === 'backspace') kind = 'reset';
  }
  return {
    keycode: -1,
    shiftKey: event.shift === true,
    ctrlKey: event.ctrl === true,
    altKey: event.alt === true,
    metaKey: event.super === true,
    __waylandKind: kind,
    __waylandEvdev: event.evdev,
    __waylandDead: dead,
    __altgr: event.altgr === true,
    ...(kind === 'printable' && { __waylandChar: event.utf8 || (event.evdev === EVDEV.space ? ' ' : '') }),
    ...(dead && event.deadMark && { __waylandDeadMark: event.deadMark }),
  };
};

/** What a key types: empty for a dead key, null for nothing. */
export type DecodeKey = (event: MatcherKeyEvent) => string | null;
