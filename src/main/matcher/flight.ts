import { HOOK_KEYS, type KeySets, SHIFT_KEYS } from './keySets.ts';
import type { DecodeKey, MatcherKeyEvent } from './matcherKeyEvent.ts';
import { clearBuffer, type MatcherState } from './matcherState.ts';

/** A firing that never ends stops the matching for this long at most. */
export const SUPPRESSION_MS = 30_000;

/** On a busy computer applications ask for the clipboard some 40 ms after the keys. */
const PASTE_SETTLES_MS = 100;

const QUEUED_KEYS = 128;

/**
 * The time from a match to the end of its firing. Keys that the user types meanwhile are in the application
 * already; they wait here and count for the next trigger afterwards.
 */
export interface Flight {
  begin(): void;
  queue(event: MatcherKeyEvent): void;
  /** The user clicked somewhere: what was queued stands elsewhere. */
  noteCaretMoved(): void;
  /**
   * What was typed after the trigger before its firing began; null when more than text was typed. Once the trigger
   * `isGone`, letters that may be composed count as typed: the snippet must come.
   */
  typedSince(isGone?: boolean): string | null;
  /** Grows with each key, and asks the system nothing: it may be held for the program just then. */
  keysSince(): number;
  end(options?: { dropKeys?: boolean }): void;
}

interface FlightParts {
  state: MatcherState;
  keySets(): KeySets;
  isComposeKey(keycode: number): boolean;
  decodeKey: DecodeKey;
  processKey(event: MatcherKeyEvent): void;
  /** Another program, such as a screen locker, has the keyboard to itself. */
  isKeyboardGrabbed(): boolean;
  /** Whether an input method may make another text of letters; `afterShift` by itself, which switches that. */
  composesLetters(afterShift: boolean): boolean;
}

export const createFlight = ({
  state,
  keySets,
  isComposeKey,
  decodeKey,
  processKey,
  isKeyboardGrabbed,
  composesLetters,
}: FlightParts): Flight => {
  const typesNothing = ({
    keycode,
    __waylandKind: kind,
    __waylandChar: text,
    __waylandDead: dead,
  }: MatcherKeyEvent) =>
    kind === undefined ? keySets().neutralKeys.has(keycode) : kind === 'printable' && !text && !dead;
  /** Ctrl+S, and Command+S on a Mac: the caret stays. */
  const isSave = (event: MatcherKeyEvent) =>
    Boolean(event.ctrlKey) !== Boolean(event.metaKey) &&
    !event.altKey &&
    !event.shiftKey &&
    decodeKey({ ...event, ctrlKey: false, metaKey: false }) === 's';
  const textOf = (event: MatcherKeyEvent): string | null => {
    if (isComposeKey(event.keycode)) return null;
    if (typesNothing(event) || isSave(event)) return '';
    if (event.__waylandKind !== undefined && event.__waylandKind !== 'printable') return null;
    if (event.keycode === HOOK_KEYS.backspace || keySets().hardResetKeys.has(event.keycode)) return null;
    return decodeKey(event) || null;
  };

  const hasShiftAlone = () =>
    state.queuedKeys.some(
      ({ keycode, __waylandEvdev: code = keycode }, at, { [at + 1]: next }) =>
        SHIFT_KEYS.has(code) && next?.shiftKey === false,
    );

  /** By the time that they count, a password may be complete and its screen unlocked. */
  const wentElsewhere = new WeakSet<MatcherKeyEvent>();

  /** What is typed from here on stands elsewhere, and counts there. */
  const breakQueue = () => {
    state.queueBroken = true;
    state.queuedKeys = [];
  };

  return {
    begin() {
      state.pasteInFlight = true;
      state.queueBroken = false;
      state.suppressionUntil = Date.now() + SUPPRESSION_MS;
    },
    queue(event) {
      if (state.queuedKeys.length >= QUEUED_KEYS) {
        breakQueue();
        return;
      }
      state.queuedKeys.push(event);
      if (isKeyboardGrabbed()) wentElsewhere.add(event);
    },
    noteCaretMoved() {
      if (state.pasteInFlight) breakQueue();
    },
    typedSince(isGone = false) {
      if (state.queueBroken) return null;
      const texts = state.queuedKeys.map(textOf);
      if (texts.includes(null)) return null;
      const typed = texts.join('');
      // How many characters those become can't be told.
      return !isGone && /\p{L}/u.test(typed) && composesLetters(hasShiftAlone()) ? null : typed;
    },
    keysSince: () => (state.queueBroken ? Number.POSITIVE_INFINITY : state.queuedKeys.length),
    end({ dropKeys = false } = {}) {
      const isElsewhere = state.queuedKeys.some((key) => wentElsewhere.has(key));
      const keys = dropKeys || isElsewhere ? [] : state.queuedKeys;
      if (state.queueBroken || dropKeys || isElsewhere) clearBuffer(state);
      state.pasteInFlight = false;
      state.pasteSettledAt = performance.now() + PASTE_SETTLES_MS;
      state.suppressionUntil = 0;
      state.queuedKeys = [];
      state.queueBroken = false;
      while (keys.length > 0 && !state.pasteInFlight) processKey(keys.shift() as MatcherKeyEvent);
      // A trigger among them fires next; the others were typed after it.
      state.queuedKeys.push(...keys);
    },
  };
};
