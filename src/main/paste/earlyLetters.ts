/**
 * Who types on right after a hotkey or a trigger means the window that it opens. On a busy computer the first letters, or
 * those that the keyboard could not be held for, land in the application: the window gets them all the same, and in order.
 */
import { notify } from '#main/pages.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { PasteOrigin } from '#shared/records.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { CapturedWords } from './capturedWords.ts';
import { hotkeyKeys } from './hotkeyKeys.ts';
import { WINDOW_OF } from './resolvedPaste.ts';
import type { TypedOn, TypedOnWatch } from './typedOn.ts';

const LOOK_EVERY_MS = 5;
const OPENS_WITHIN_MS = 10_000;
/** From a trigger until its window is asked for, also on a busy computer. */
const JUST_NOW_MS = 2000;

interface Needs {
  typing: Pick<TypedOnWatch, 'since'>;
  foreground: Pick<ForegroundWindow, 'captureForegroundWindow'>;
  words: Pick<CapturedWords, 'justRead' | 'settle'>;
  /** Answers how to ask whether it has the keyboard by now, or none comes. */
  nextWindow(): () => boolean;
  noteTypedEarly(text: string, read: TypedOn): void;
}

export const createEarlyLetters = (needs: Needs) => {
  const { typing, foreground, words, nextWindow, noteTypedEarly } = needs;
  let latest = {};
  let trigger: { typedOn: TypedOn; at: number } | null = null;

  const typedSince = (hotkey: string | undefined) => {
    const { typedOn, at = 0 } = trigger ?? {};
    trigger = null;
    if (hotkey) return typing.since(foreground.captureForegroundWindow(), hotkeyKeys(hotkey, 'linux'));
    // A trigger that was typed on got no window: a word that was read since has asked anew, and it no longer knows.
    const isItsWindow = typedOn && performance.now() - at < JUST_NOW_MS && typedOn() !== null;
    return isItsWindow ? typedOn : words.justRead()?.typedOn;
  };

  return {
    /** The keys for its window are held from its end on: to ask later would let them go. */
    afterTrigger(typedIn: ForegroundWindowRef | null): void {
      words.settle();
      trigger = { typedOn: typing.since(typedIn), at: performance.now() };
    },
    /** To be called when a window of ours is about to come, before keys are held for it. Answers what to do after that. */
    beforeWindow(origin: PasteOrigin, hotkey?: string) {
      const mine = {};
      latest = mine;
      const kind = WINDOW_OF[origin];
      const read = typedSince(hotkey);
      const hasKeyboard = nextWindow();
      return async (): Promise<void> => {
        if (!kind || !read || !(await waitUntil(hasKeyboard, LOOK_EVERY_MS, OPENS_WITHIN_MS))) return;
        const text = read();
        if (latest !== mine || !text) return;
        noteTypedEarly(text, read);
        notify(kind, 'TypedBeforeWindow', text);
      };
    },
  };
};
