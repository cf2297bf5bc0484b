import type { ForegroundWindowRef } from './foregroundWindow.ts';

/** A key that the user has pressed, by the hook's code, and the modifiers that were down. */
export interface TypedKey {
  keycode: number;
  shift: boolean;
  altGr: boolean;
  /** With Ctrl, Alt or Super: no text. */
  isChord: boolean;
  /** Held for so long that nobody knows how often it has typed. */
  repeats: boolean;
}

/** What was typed right before a hotkey. */
export interface KeysBefore {
  /** As far back as nothing else can have changed what stands before the caret. */
  keys: readonly TypedKey[];
  /** The user may have begun the first word earlier, where nobody can tell. */
  isCut: boolean;
}

/**
 * Keeps the user's latest keys, without the program's own, so that what was typed where a text is about to come can be
 * taken back and follow it.
 */
export interface TypedKeys {
  listen(): void;
  stop(): void;
  /** Grows with each key and click of the user's, while this listens. Modifiers alone and the wheel don't count. */
  touches(): number;
  /** What went to other windows than the one asked for last, right after an Enter or a click there, if that was just now. */
  afterChoice(): readonly TypedKey[];
  /** What was typed right before the latest key that `isStart`, which reaches no application however often it is pressed. */
  before(isStart: (key: Omit<TypedKey, 'repeats'>) => boolean): KeysBefore;
  /** The latest hotkey has brought its text, and whatever was typed since stands behind that. */
  textArrived(): void;
  /**
   * Answers how to read the keys that went to the window from now on, or from right after the latest one that `isStart`.
   * They are null where they can't be told: once another window was asked for, or there were too many.
   */
  since(
    target: ForegroundWindowRef | null,
    isStart?: (key: Omit<TypedKey, 'repeats'>) => boolean,
  ): () => readonly TypedKey[] | null;
}
