/** Tells whether a text is the beginning of a longer key. */
export class PrefixSet {
  readonly #keys: readonly string[];

  constructor(keysInOrder: readonly string[]) {
    this.#keys = keysInOrder;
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
    return keys[low]?.startsWith(text) ?? false;
  }
}
