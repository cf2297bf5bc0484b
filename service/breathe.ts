import { setImmediate as nextTurn } from 'node:timers/promises';

let last: Promise<void> = Promise.resolve();

/**
 * Between two pieces of long work. However much of it waits, one piece follows the other, and before each whoever wants
 * something short is served.
 */
export const breathe = (): Promise<void> => {
  last = last.then(() => nextTurn());
  return last;
};
