/**
 * Who types on right after a hotkey means the window that it opens. On a busy computer the first letters, or those that
 * the keyboard could not be held for, land in the application: the window gets them all the same, and in their order.
 */
import { notify } from '#main/pages.ts';
import type { ForegroundWindow } from '#main/ports/foregroundWindow.ts';
import type { PasteOrigin } from '#shared/records.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { CapturedWords } from './capturedWords.ts';
import { hotkeyKeys } from './hotkeyKeys.ts';
import { WINDOW_OF } from './resolvedPaste.ts';
import type { TypedOn, TypedOnWatch } from './typedOn.ts';

const LOOK_EVERY_MS = 5;
const OPENS_WITHIN_MS = 10_000;

interface Needs {
  typing: Pick<TypedOnWatch, 'since'>;
  foreground: Pick<ForegroundWindow, 'captureForegroundWindow'>;
  words: Pick<CapturedWords, 'justRead'>;
  /** Answers how to ask whether it has the keyboard by now, or none comes. */
  nextWindow(): () => boolean;
  noteTypedEarly(text: string, read: TypedOn): void;
}

export const createEarlyLetters = (needs: Needs) => {
  const { typing, foreground, words, nextWindow, noteTypedEarly } = needs;
  let latest = {};

  const typedSince = (hotkey: string | undefined) =>
    hotkey
      ? typing.since(foreground.captureForegroundWindow(), hotkeyKeys(hotkey, 'linux'))
      : words.justRead()?.typedOn;

  /** To be called when a window of ours is about to come, before keys are held for it. Answers what to do after that. */
  return (origin: PasteOrigin, hotkey?: string) => {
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
  };
};
