/** Tells whether a text is the beginning of a longer key, from one sorted list of keys. */
export class PrefixSet {
  readonly #keys: string[];

  constructor(keys: Iterable<string>) {
    this.#keys = [...new Set(keys)].sort();
  }

  has(text: string): boolean {
    const keys = this.#keys;
    let low = 0;
    let high = keys.length;
    while (low < high) {
      const middle = (low + high) >>> 1;
      if ((keys[middle] as string) <= text) low = middle + 1;
      else high = middle;
    }
    // The first key after the text in this order starts with it whenever any does.
    return keys[low]?.startsWith(text) ?? false;
  }
}
