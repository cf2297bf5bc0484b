import type { Steps } from '#main/triggers/slices.ts';

const PIECE = 20_000;
const PART = 4096;

/**
 * A list of numbers without an object each: a large library has millions. It grows part by part, since a key would have
 * to wait while all of them are copied.
 */
const growingList = () => {
  const parts: Uint32Array[] = [];
  let length = 0;
  return {
    push(number: number) {
      if (length % PART === 0) parts.push(new Uint32Array(PART));
      parts[parts.length - 1]![length % PART] = number;
      length += 1;
    },
    length: () => length,
    *done(): Steps<Uint32Array<ArrayBuffer>> {
      const all = new Uint32Array(length);
      for (const [at, part] of parts.entries()) {
        all.set(part.subarray(0, length - at * PART), at * PART);
        yield;
      }
      return all;
    },
  };
};

/**
 * Where which word stands in many texts, so that a run of typed words is found by its rarest word and not by
 * reading everything. Answers once it is finished.
 */
export class PhraseIndex {
  #numbers = new Map<string, number>();
  #words: string[] = [''];
  #written = growingList();
  #starts: number[] = [];
  /** All texts behind each other, each word by its number, with a 0 between two texts. */
  #stream = new Uint32Array(1);
  /** Where each word stands in the stream, word after word; a word's share begins at `#shares`. */
  #places = new Uint32Array(0);
  #shares = new Uint32Array(2);
  /** In how many texts each word stands, by the word's number. */
  #spread = new Uint32Array(1);

  constructor() {
    this.#written.push(0);
  }

  /** Texts are counted from 0, in the order in which they come. */
  add(words: readonly string[]): void {
    this.#starts.push(this.#written.length());
    for (const word of words) {
      let number = this.#numbers.get(word);
      if (number === undefined) {
        number = this.#words.push(word) - 1;
        this.#numbers.set(word, number);
      }
      this.#written.push(number);
    }
    this.#written.push(0);
  }

  *finish(): Steps<void> {
    const stream = yield* this.#written.done();
    const shares = new Uint32Array(this.#words.length + 1);
    for (let at = 0; at < stream.length; at += 1) {
      shares[(stream[at] ?? 0) + 1]! += 1;
      if (at % PIECE === 0) yield;
    }
    for (let number = 1; number < shares.length; number += 1) shares[number]! += shares[number - 1] ?? 0;
    yield;
    const next = shares.slice();
    const places = new Uint32Array(stream.length);
    const spread = new Uint32Array(this.#words.length);
    const lastText = new Uint32Array(this.#words.length);
    for (let at = 0, text = 0; at < stream.length; at += 1) {
      const number = stream[at] ?? 0;
      if (number === 0) text += 1;
      else if (lastText[number] !== text) {
        lastText[number] = text;
        spread[number]! += 1;
      }
      places[next[number] ?? 0] = at;
      next[number]! += 1;
      if (at % PIECE === 0) yield;
    }
    this.#stream = stream;
    this.#places = places;
    this.#shares = shares;
    this.#spread = spread;
  }

  #textAt(place: number): number {
    let [low, high] = [0, this.#starts.length - 1];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if ((this.#starts[middle] ?? 0) <= place) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  #placesOf(number: number): Uint32Array {
    return this.#places.subarray(this.#shares[number], this.#shares[number + 1]);
  }

  /** Shows where the words stand in this order, ascending, until `visit` answers true. */
  #findRuns(words: readonly string[], visit: (start: number) => boolean): void {
    const numbers = words.map((word) => this.#numbers.get(word) ?? 0);
    if (numbers.includes(0)) return;
    const shares = numbers.map((number) => this.#placesOf(number));
    const rarest = shares.reduce((best, share, at) => (share.length < shares[best]!.length ? at : best), 0);
    const places = shares[rarest]!;
    const stream = this.#stream;
    for (let index = 0; index < places.length; index += 1) {
      const start = places[index]! - rarest;
      let at = 0;
      while (at < numbers.length && stream[start + at] === numbers[at]) at += 1;
      if (at === numbers.length && visit(start)) return;
    }
  }

  /** The first texts that begin with these words. */
  textsBeginning(words: readonly string[], most: number): number[] {
    const texts: number[] = [];
    this.#findRuns(words, (start) => {
      if (this.#stream[start - 1] === 0) texts.push(this.#textAt(start));
      return texts.length >= most;
    });
    return texts;
  }

  holdsRun(text: number, words: readonly string[]): boolean {
    let found = false;
    this.#findRuns(words, (start) => {
      found = this.#textAt(start) === text;
      return found;
    });
    return found;
  }

  /**
   * The first texts in which these words stand followed by one that begins with `partial`. A text where the word
   * before them is `before` too is no match there: the run began earlier.
   */
  textsContinuing(words: readonly string[], partial: string, before: string | null, most: number): number[] {
    const beforeNumber = (before !== null && this.#numbers.get(before)) || -1;
    const texts: number[] = [];
    this.#findRuns(words, (start) => {
      const next = this.#stream[start + words.length] ?? 0;
      if (next === 0 || this.#stream[start - 1] === beforeNumber) return false;
      if (!this.#words[next]?.startsWith(partial)) return false;
      const text = this.#textAt(start);
      if (text !== texts.at(-1)) texts.push(text);
      return texts.length >= most;
    });
    return texts;
  }

  /** The texts, in order, with a word that begins like this and stands in no more than so many texts. */
  textsWith(typed: string, mostTexts: number): number[] {
    const found = new Set<number>();
    for (let number = 1; number < this.#words.length; number += 1) {
      if ((this.#spread[number] ?? 0) > mostTexts || !this.#words[number]?.startsWith(typed)) continue;
      for (const place of this.#placesOf(number)) found.add(this.#textAt(place));
    }
    return [...found].sort((a, b) => a - b);
  }
}
