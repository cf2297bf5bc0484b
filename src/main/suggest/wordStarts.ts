/** Which texts hold a word that begins with the typed letters. */
import { inPieces, type Steps } from '#main/triggers/slices.ts';

/** Typed starts have two letters at least. */
const startOf = (word: string) => word.slice(0, 2);

/** Common words tell nothing about a snippet; in a small library there are none. */
const COMMON_FROM_TEXTS = 10;
const COMMON_RATIO = 0.2;

export class WordStarts {
  #texts = new Map<string, number[]>();
  #byStart = new Map<string, string[]>();

  /** `words` without repeats. */
  add(text: number, words: Iterable<string>): void {
    for (const word of words) {
      const texts = this.#texts.get(word);
      if (texts) texts.push(text);
      else this.#texts.set(word, [text]);
    }
  }

  *finish(count: number): Steps<void> {
    const most = count < COMMON_FROM_TEXTS ? count : count * COMMON_RATIO;
    yield* inPieces([...this.#texts], ([word, texts]) => {
      if (texts.length > most) {
        this.#texts.delete(word);
        return;
      }
      const start = startOf(word);
      const words = this.#byStart.get(start);
      if (words) words.push(word);
      else this.#byStart.set(start, [word]);
    });
  }

  /** In the texts' order. */
  find(typed: string): number[] {
    const found = new Set<number>();
    for (const word of this.#byStart.get(startOf(typed)) ?? []) {
      if (word.startsWith(typed)) for (const text of this.#texts.get(word) ?? []) found.add(text);
    }
    return [...found].sort((a, b) => a - b);
  }
}
