import { codePointEndingAt } from './codePoints.ts';

export interface SuffixMatch<T> {
  leaf: T;
  /** Code points of the searched text that the key covers. */
  length: number;
}

const NOTHING: readonly never[] = Object.freeze([]);
const ROOT = 0;
const NONE = -1;

/** Edges in flat, open-addressed arrays: an object for each letter of 100,000 triggers would take hundreds of megabytes. */
interface Table {
  /** NONE where there is no edge. */
  parents: Int32Array;
  points: Int32Array;
  children: Int32Array;
  edges: number;
}

const newTable = (room: number): Table => ({
  parents: new Int32Array(room).fill(NONE),
  points: new Int32Array(room),
  children: new Int32Array(room),
  edges: 0,
});

/** Each grows by itself: to enlarge one table for a great library takes longer than a key may wait. */
const TABLES = 64;
const TABLE_BITS = 6;

/** The tables are not full at the same size, or they would all have to grow at the same key. */
const fullAt = (table: number) => 0.3 * 2 ** (table / TABLES);

const hashOf = (node: number, point: number): number => {
  const hash = Math.imul(Math.imul(node, 0x9e3779b1) ^ point, 0x85ebca6b);
  return hash ^ (hash >>> 15);
};

/** Where this edge lies, or the free place where it would. */
const slotOf = ({ parents, points }: Table, hash: number, node: number, point: number): number => {
  const mask = parents.length - 1;
  let slot = (hash >>> TABLE_BITS) & mask;
  while (parents[slot] !== NONE && (parents[slot] !== node || points[slot] !== point)) {
    slot = (slot + 1) & mask;
  }
  return slot;
};

const put = (table: Table, node: number, point: number, child: number): void => {
  const slot = slotOf(table, hashOf(node, point), node, point);
  table.parents[slot] = node;
  table.points[slot] = point;
  table.children[slot] = child;
  table.edges += 1;
};

const enlarged = (table: Table): Table => {
  const next = newTable(table.parents.length * 2);
  for (let slot = 0; slot < table.parents.length; slot += 1) {
    const parent = table.parents[slot] as number;
    if (parent !== NONE) put(next, parent, table.points[slot] as number, table.children[slot] as number);
  }
  return next;
};

/**
 * Finds every stored key that a text ends with, at a cost that depends on the keys' length and not on their
 * number.
 */
export class ReverseTrie<T> {
  #tables = Array.from({ length: TABLES }, () => newTable(8));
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
    const hash = hashOf(node, point);
    const table = this.#tables[hash & (TABLES - 1)] as Table;
    const slot = slotOf(table, hash, node, point);
    return table.parents[slot] === NONE ? NONE : (table.children[slot] as number);
  }

  #addChild(node: number, point: number): number {
    const at = hashOf(node, point) & (TABLES - 1);
    let table = this.#tables[at] as Table;
    if (table.edges + 1 > table.parents.length * fullAt(at)) {
      table = enlarged(table);
      this.#tables[at] = table;
    }
    const child = this.#leaves.push(undefined) - 1;
    put(table, node, point, child);
    return child;
  }
}
