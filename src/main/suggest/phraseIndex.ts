/**
 * Where which word stands in many texts, so that a run of typed words is found by its rarest word and not by
 * reading everything.
 */
export class PhraseIndex {
  #numbers = new Map<string, number>();
  #words: string[] = [''];
  /** All texts behind each other, each word by its number, with a 0 between two texts. */
  #stream: number[] = [0];
  /** By word number: where in the stream it stands. */
  #places: number[][] = [[]];
  #starts: number[] = [];

  /** Texts are counted from 0, in the order in which they come. */
  add(words: readonly string[]): void {
    this.#starts.push(this.#stream.length);
    for (const word of words) {
      let number = this.#numbers.get(word);
      if (number === undefined) {
        number = this.#words.push(word) - 1;
        this.#numbers.set(word, number);
        this.#places.push([]);
      }
      this.#places[number]?.push(this.#stream.length);
      this.#stream.push(number);
    }
    this.#stream.push(0);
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

  /** Where the words stand in this order, ascending; nothing when one of them is unknown. */
  *#runs(words: readonly string[]): Generator<number, void> {
    let rarest: { places: number[]; offset: number } | null = null;
    const numbers: number[] = [];
    for (const [offset, word] of words.entries()) {
      const number = this.#numbers.get(word);
      if (number === undefined) return;
      numbers.push(number);
      const places = this.#places[number] ?? [];
      if (!rarest || places.length < rarest.places.length) rarest = { places, offset };
    }
    for (const place of rarest?.places ?? []) {
      const start = place - (rarest?.offset ?? 0);
      if (numbers.every((number, offset) => this.#stream[start + offset] === number)) yield start;
    }
  }

  holdsRun(text: number, words: readonly string[]): boolean {
    for (const start of this.#runs(words)) if (this.#textAt(start) === text) return true;
    return false;
  }

  /**
   * The texts, in order, in which these words stand followed by one that begins with `partial`. A text where the
   * word before them is `before` too is no match there: the run began earlier.
   */
  *textsContinuing(
    words: readonly string[],
    partial: string,
    before: string | null,
  ): Generator<number, void> {
    let last = -1;
    for (const start of this.#runs(words)) {
      const next = this.#stream[start + words.length] ?? 0;
      if (next === 0 || !this.#words[next]?.startsWith(partial)) continue;
      const previous = this.#stream[start - 1] ?? 0;
      if (before !== null && previous !== 0 && this.#words[previous] === before) continue;
      const text = this.#textAt(start);
      if (text !== last) yield text;
      last = text;
    }
  }
}
