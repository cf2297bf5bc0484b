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
}

/** Lets the event loop turn after every few milliseconds. */
export const runInSlices = async <T>(
  steps: Steps<T>,
  { isWanted, mustWait }: SliceRules,
): Promise<T | undefined> => {
  while (isWanted()) {
    const end = performance.now() + SLICE_MS;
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
