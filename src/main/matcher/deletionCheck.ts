import { codePoints } from '#shared/text.ts';
import type { TextBeforeCaret } from './matcherDeps.ts';

const EXTRA_CHARACTERS = 8;
const BACK_OFF_MS = 60_000;

/** How many leading characters of the trigger still stand before the caret after its deletion. */
export const survivingCharacters = (typed: string, before: string, after: string): number => {
  if (!before.endsWith(typed)) return 0;
  const ahead = before.slice(0, before.length - typed.length);
  const isWholeField = codePoints(ahead).length < EXTRA_CHARACTERS;
  const trigger = codePoints(typed);
  const holds = (text: string) => (isWholeField ? after === text : after.endsWith(text));
  const count = trigger.findIndex((_, index) => holds(ahead + trigger.slice(0, index).join('')));
  return count === -1 && holds(ahead + typed) ? trigger.length : Math.max(0, count);
};

/** Reads the field around a deletion, and gives up for a while where fields can't be read. */
export interface DeletionCheck {
  read(typed: string): Promise<string | null>;
}

export const createDeletionCheck = (reader: TextBeforeCaret | undefined): DeletionCheck => {
  let unreadable = 0;
  let pausedUntil = 0;
  return {
    async read(typed) {
      if (!reader || Date.now() < pausedUntil) return null;
      const text = await reader.readLinuxTextBeforeCaret(codePoints(typed).length + EXTRA_CHARACTERS);
      unreadable = text === null ? unreadable + 1 : 0;
      if (unreadable >= 2) pausedUntil = Date.now() + BACK_OFF_MS;
      return text;
    },
  };
};
