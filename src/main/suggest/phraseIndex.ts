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
    /** With room for so many more at the end. Afterwards the list is empty. */
    *done(room: number): Steps<Uint32Array<ArrayBuffer>> {
      const all = new Uint32Array(length + room);
      for (let at = 0; at < length; at += PART) {
        all.set(parts.shift()!.subarray(0, length - at), at);
        yield;
      }
      length = 0;
      return all;
    },
  };
};

/** Later texts find room behind the others: a sixty-fourth of what was there, and this much in any case. */
const LEAST_ROOM = 4096;

/**
 * Where which word stands in many texts, so that a run of typed words is found by its rarest word and not by
 * reading everything. Answers once it is finished; from then on single texts may change.
 */
export class PhraseIndex {
  #numbers = new Map<string, number>();
  #words: string[] = [''];
  #written = growingList();
  #starts: number[] = [];
  /** All texts behind each other, each word by its number, with a 0 between two texts. */
  #stream = new Uint32Array(1);
  #end = 1;
  /** Where each word stands in the stream, word after word; a word's share begins at `#shares`. */
  #places = new Uint32Array(0);
  #shares = new Uint32Array(2);
  /** In how many texts each word stands, by the word's number. */
  #spread = new Uint32Array(1);
  /** The places in texts that came later, by the word's number. */
  #late = new Map<number, number[]>();

  constructor() {
    this.#written.push(0);
  }

  /** Texts are counted from 0, in the order in which they come. */
  add(words: readonly string[]): void {
    this.#starts.push(this.#written.length());
    for (const word of words) this.#written.push(this.#numberOf(word));
    this.#written.push(0);
  }

  #numberOf(word: string): number {
    let number = this.#numbers.get(word);
    if (number === undefined) {
      number = this.#words.push(word) - 1;
      this.#numbers.set(word, number);
    }
    return number;
  }

  *finish(): Steps<void> {
    const end = this.#written.length();
    const room = LEAST_ROOM + (end >> 6);
    const stream = yield* this.#written.done(room);
    // A later text has no more new words than words.
    const shares = new Uint32Array(this.#words.length + 1 + room);
    for (let at = 0; at < end; at += 1) {
      shares[(stream[at] ?? 0) + 1]! += 1;
      if (at % PIECE === 0) yield;
    }
    for (let number = 1; number < shares.length; number += 1) shares[number]! += shares[number - 1] ?? 0;
    yield;
    const next = shares.slice();
    const places = new Uint32Array(end);
    const spread = new Uint32Array(this.#words.length + room);
    const lastText = new Uint32Array(this.#words.length);
    for (let at = 0, text = 0; at < end; at += 1) {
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
    this.#end = end;
    this.#places = places;
    this.#shares = shares;
    this.#spread = spread;
  }

  hasRoomFor(texts: readonly (readonly string[])[]): boolean {
    return texts.reduce((end, words) => end + words.length + 1, this.#end) <= this.#stream.length;
  }

  /** One more text in a finished index that has room for it. */
  append(words: readonly string[]): void {
    this.#starts.push(this.#end);
    for (const word of words) {
      const number = this.#numberOf(word);
      const places = this.#late.get(number);
      if (places) places.push(this.#end);
      else this.#late.set(number, [this.#end]);
      this.#stream[this.#end] = number;
      this.#end += 1;
    }
    this.#end += 1;
    for (const number of new Set(words.map((word) => this.#numberOf(word)))) this.#spread[number]! += 1;
  }

  /** The text keeps its number and says nothing any more. */
  erase(text: number): void {
    const [start, end] = [this.#starts[text]!, this.#starts[text + 1] ?? this.#end];
    for (const number of new Set(this.#stream.subarray(start, end - 1))) this.#spread[number]! -= 1;
    this.#stream.fill(0, start, end);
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

  /** Of erased texts, too: there the stream has another number. */
  #placesOf(number: number): ArrayLike<number>[] {
    const places = this.#places.subarray(this.#shares[number], this.#shares[number + 1]);
    const late = this.#late.get(number);
    return late ? [places, late] : [places];
  }

  /** Shows where the words stand in this order, ascending, until `visit` answers true. */
  #findRuns(words: readonly string[], visit: (start: number) => boolean): void {
    const numbers = words.map((word) => this.#numbers.get(word) ?? 0);
    if (numbers.includes(0)) return;
    const counts = numbers.map((number) => (this.#shares[number + 1] ?? 0) - (this.#shares[number] ?? 0));
    const rarest = counts.indexOf(Math.min(...counts));
    const stream = this.#stream;
    for (const places of this.#placesOf(numbers[rarest]!)) {
      for (let index = 0; index < places.length; index += 1) {
        const start = places[index]! - rarest;
        let at = 0;
        while (at < numbers.length && stream[start + at] === numbers[at]) at += 1;
        if (at === numbers.length && visit(start)) return;
      }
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
      for (const places of this.#placesOf(number)) {
        for (let at = 0; at < places.length; at += 1) {
          if (this.#stream[places[at]!] === number) found.add(this.#textAt(places[at]!));
        }
      }
    }
    return [...found].sort((a, b) => a - b);
  }
}
