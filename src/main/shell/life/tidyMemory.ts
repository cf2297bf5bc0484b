/**
 * The engine clears away old garbage only once there is much of it, and a program that runs all day would hold that
 * memory. Here it goes while the user's hands rest, since everything stands still meanwhile.
 */
import { getHeapStatistics, setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

const LOOK_EVERY_MS = 10_000;
const REST_SEC = 5;
const MOST_GARBAGE = 16 * 1024 * 1024;

const engine = () => {
  setFlagsFromString('--expose-gc');
  return { used: () => getHeapStatistics().used_heap_size, collect: runInNewContext('gc') as () => void };
};

export const tidyMemory = (idleSec: () => number, { used, collect } = engine()): void => {
  let needed = 0;
  setInterval(() => {
    if (used() - needed < MOST_GARBAGE || idleSec() < REST_SEC) return;
    collect();
    needed = used();
  }, LOOK_EVERY_MS).unref();
};
