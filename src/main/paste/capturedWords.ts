/** Each captured trigger has a number, by which its paste finds again what to replace, and where. */
import type { ForegroundWindow, ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { TypedOn } from './typedOn.ts';
import type { CapturedWord } from './wordBefore.ts';

export interface WordInPlace extends CapturedWord {
  target: ForegroundWindowRef | null;
  /** Behind the word and its blanks. */
  typedOn: TypedOn;
}

/** Read in another window, such as a form of ours, a word has nothing to do with the text in this one. */
export const isWordIn = (
  windows: Pick<ForegroundWindow, 'targetWindowAddress'>,
  window: ForegroundWindowRef | null,
  word: WordInPlace | undefined,
): word is WordInPlace =>
  word !== undefined && windows.targetWindowAddress(word.target) === windows.targetWindowAddress(window);

const MAX_WORDS = 8;
/** The preview's page doesn't know the number. */
const PREVIEWED = 0;
const JUST_NOW_MS = 5000;
/** Whoever looks for the snippet has given up by then. */
const LOOKS_FOR_MS = 10_000;

export const capturedWords = () => {
  const words = new Map<number, WordInPlace>();
  let lastNumber = 0;
  let newestAt = Number.NEGATIVE_INFINITY;
  let lookedFor = 0;
  return {
    /** What holds now holds until the paste, whatever the user types. */
    settle(isMeant: (word: WordInPlace) => boolean = () => true): void {
      for (const word of [...words.values()].filter(isMeant)) {
        const typed = word.typedOn() === '' ? '' : null;
        word.typedOn = () => typed;
      }
    },
    keepPreviewed(word: WordInPlace): void {
      newestAt = performance.now();
      // The newest is the last one.
      words.delete(PREVIEWED);
      words.set(PREVIEWED, word);
    },
    takePreviewed(): WordInPlace | undefined {
      const word = words.get(PREVIEWED);
      words.delete(PREVIEWED);
      return word;
    },
    add(word: WordInPlace): number {
      lastNumber += 1;
      newestAt = performance.now();
      words.set(lastNumber, word);
      lookedFor = lastNumber;
      const [oldest] = words.keys();
      if (words.size > MAX_WORDS && oldest !== undefined) words.delete(oldest);
      return lastNumber;
    },
    /** That a hotkey has just read. */
    justRead: (): WordInPlace | undefined =>
      performance.now() - newestAt < JUST_NOW_MS ? [...words.values()].at(-1) : undefined,
    /** The word whose snippet is being looked for, as long as the user hasn't typed on. */
    onItsWay(): WordInPlace | undefined {
      const word = performance.now() - newestAt < LOOKS_FOR_MS ? words.get(lookedFor) : undefined;
      return word?.typedOn() === '' ? word : undefined;
    },
    /** A window of ours has come up for it. */
    found(): void {
      lookedFor = 0;
    },
    isWaiting: (captureSeq: number): boolean => words.has(captureSeq),
    /** Each can be replaced once. */
    take(captureSeq: unknown): WordInPlace | undefined {
      const word = words.get(captureSeq as number);
      words.delete(captureSeq as number);
      return word;
    },
  };
};

export type CapturedWords = ReturnType<typeof capturedWords>;
