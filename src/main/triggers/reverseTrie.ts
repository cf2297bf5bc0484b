import { codePointEndingAt } from './codePoints.ts';

export interface SuffixMatch<T> {
  leaf: T;
  /** Code points of the searched text that the key covers. */
  length: number;
}

const NOTHING: readonly never[] = Object.freeze([]);
const ROOT = 0;
const NONE = -1;

/**
 * Finds every stored key that a text ends with, at a cost that depends on the keys' length and not on their
 * number. Its edges lie in flat, open-addressed arrays: an object for each letter of 100,000 triggers would
 * take hundreds of megabytes.
 */
export class ReverseTrie<T> {
  #parents = new Int32Array(64).fill(NONE);
  #points = new Int32Array(64);
  #children = new Int32Array(64);
  #leaves: (T[] | undefined)[] = [undefined];
  #size = 0;

  get size(): number {
    return this.#size;
  }

  insert(key: string, leaf: T): void {
    let node = ROOT;
    for (let end = key.length; end > 0; ) {
      const point = codePointEndingAt(key, end);
      const next = this.#child(node, point);
      node = next === NONE ? this.#addChild(node, point) : next;
      end -= point > 0xffff ? 2 : 1;
    }
    const leaves = this.#leaves[node];
    if (leaves) leaves.push(leaf);
    else this.#leaves[node] = [leaf];
    this.#size += 1;
  }

  /** Shortest first. `fold` changes each character on the way; the length still counts those of the text. */
  matchSuffixes(text: string, fold?: (char: string) => string): readonly SuffixMatch<T>[] {
    let found: SuffixMatch<T>[] | undefined;
    let node = ROOT;
    let length = 0;
    for (let end = text.length; end > 0; ) {
      const point = codePointEndingAt(text, end);
      end -= point > 0xffff ? 2 : 1;
      length += 1;
      const step = fold ? fold(String.fromCodePoint(point)).codePointAt(0) : point;
      // A lone accent folds to nothing: the letter before it decides.
      if (step === undefined) continue;
      node = this.#child(node, step);
      if (node === NONE) break;
      const leaves = this.#leaves[node];
      if (!leaves) continue;
      found ??= [];
      for (const leaf of leaves) found.push({ leaf, length });
    }
    return found ?? NOTHING;
  }

  #child(node: number, point: number): number {
    const slot = this.#slot(node, point);
    return this.#parents[slot] === NONE ? NONE : (this.#children[slot] as number);
  }

  #addChild(node: number, point: number): number {
    if (this.#leaves.length * 2 > this.#parents.length) this.#enlarge();
    const child = this.#leaves.push(undefined) - 1;
    this.#put(node, point, child);
    return child;
  }

  #put(node: number, point: number, child: number): void {
    const slot = this.#slot(node, point);
    this.#parents[slot] = node;
    this.#points[slot] = point;
    this.#children[slot] = child;
  }

  /** Where this edge lies, or the free place where it would. */
  #slot(node: number, point: number): number {
    const mask = this.#parents.length - 1;
    const hash = Math.imul(Math.imul(node, 0x9e3779b1) ^ point, 0x85ebca6b);
    let slot = (hash ^ (hash >>> 15)) & mask;
    while (this.#parents[slot] !== NONE && (this.#parents[slot] !== node || this.#points[slot] !== point)) {
      slot = (slot + 1) & mask;
    }
    return slot;
  }

  #enlarge(): void {
    const [parents, points, children] = [this.#parents, this.#points, this.#children];
    this.#parents = new Int32Array(parents.length * 4).fill(NONE);
    this.#points = new Int32Array(parents.length * 4);
    this.#children = new Int32Array(parents.length * 4);
    for (let slot = 0; slot < parents.length; slot += 1) {
      const parent = parents[slot] as number;
      if (parent !== NONE) this.#put(parent, points[slot] as number, children[slot] as number);
    }
  }
}
