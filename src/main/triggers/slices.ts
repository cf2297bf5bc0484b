/** Long work in pieces: at each `yield` something more urgent may run. */
export type Steps<T> = Generator<void, T, void>;

const SLICE_MS = 5;

export const runAtOnce = <T>(steps: Steps<T>): T => {
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
};

interface SliceRules {
  /** False ends the work early, without an answer. */
  isWanted(): boolean;
  /** While this holds, something else needs the event loop for itself. */
  mustWait(): boolean;
  /** For work that others wait for: how long it may take before anything else runs. */
  firstMs?: number;
}

/** Lets the event loop turn after every few milliseconds. */
export const runInSlices = async <T>(
  steps: Steps<T>,
  { isWanted, mustWait, firstMs = SLICE_MS }: SliceRules,
): Promise<T | undefined> => {
  for (let sliceMs = firstMs; isWanted(); sliceMs = SLICE_MS) {
    const end = performance.now() + sliceMs;
    while (!mustWait() && performance.now() < end) {
      const step = steps.next();
      if (step.done) return step.value;
    }
    await new Promise((resolve) => (mustWait() ? setTimeout(resolve, SLICE_MS) : setImmediate(resolve)));
  }
  return undefined;
};

const PIECE = 250;

/** The items in order, with a `yield` after every few hundred. */
export function* inPieces<T>(items: readonly T[], take: (item: T) => void): Steps<void> {
  for (let start = 0; start < items.length; start += PIECE) {
    for (const item of items.slice(start, start + PIECE)) take(item);
    yield;
  }
}

const byUnits = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** Each key once, in the order of its UTF-16 units. Small sorted parts are merged, since one large sort can't pause. */
export function* inOrderSteps(keys: Iterable<string>): Steps<string[]> {
  const known = [...new Set(keys)];
  yield;
  let parts: string[][] = [];
  for (let start = 0; start < known.length; start += PIECE * 4) {
    parts.push(known.slice(start, start + PIECE * 4).sort(byUnits));
    yield;
  }
  while (parts.length > 1) {
    const merged: string[][] = [];
    for (let at = 0; at < parts.length; at += 2) {
      merged.push(yield* mergeSteps(parts[at] as string[], parts[at + 1] ?? []));
    }
    parts = merged;
  }
  return parts[0] ?? [];
}

function* mergeSteps(left: string[], right: string[]): Steps<string[]> {
  const merged: string[] = [];
  let [l, r] = [0, 0];
  while (l < left.length && r < right.length) {
    const next = (left[l] as string) <= (right[r] as string) ? left[l++] : right[r++];
    merged.push(next as string);
    if (merged.length % (PIECE * 8) === 0) yield;
  }
  for (; l < left.length; l += 1) merged.push(left[l] as string);
  for (; r < right.length; r += 1) merged.push(right[r] as string);
  yield;
  return merged;
}
