/** Long work in pieces: at each `yield` something more urgent may run. */
export type Steps<T> = Generator<void, T, void>;

const SLICE_MS = 5;

export const runAtOnce = <T>(steps: Steps<T>): T => {
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
};

/** Lets the event loop turn after every few milliseconds. Ends early, without an answer, when no longer wanted. */
export const runInSlices = async <T>(steps: Steps<T>, isWanted: () => boolean): Promise<T | undefined> => {
  while (isWanted()) {
    const end = performance.now() + SLICE_MS;
    while (performance.now() < end) {
      const step = steps.next();
      if (step.done) return step.value;
    }
    await new Promise((resolve) => setImmediate(resolve));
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
