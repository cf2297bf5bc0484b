/**
 * The engine clears away old garbage only once there is much of it, and a program that runs all day would hold that
 * memory. Here it goes while the user's hands rest, since everything stands still meanwhile.
 */
import { getHeapStatistics, setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { foreignFunctions } from '#main/ports/foreignFunctions.ts';

const LOOK_EVERY_MS = 10_000;
const REST_SEC = 5;
const MOST_GARBAGE = 8 * 1024 * 1024;

/** What libraries have freed; only Linux keeps it. */
const freedMemory = (): (() => void) => {
  if (process.platform !== 'linux') return () => {};
  try {
    const trim = foreignFunctions().load('libc.so.6').func('int malloc_trim(size_t left)');
    return () => trim(0);
  } catch {
    return () => {};
  }
};

const engine = () => {
  const returnFreed = freedMemory();
  setFlagsFromString('--expose-gc');
  const collect = runInNewContext('gc') as (how: { type: string; flavor: string }) => void;
  return {
    held: () => getHeapStatistics().total_heap_size,
    // Else the room for new things stays as large as it once had to be.
    collect() {
      collect({ type: 'major', flavor: 'last-resort' });
      returnFreed();
    },
  };
};

export const tidyMemory = (idleSec: () => number, { held, collect } = engine()): void => {
  let needed = 0;
  setInterval(() => {
    if (held() - needed < MOST_GARBAGE || idleSec() < REST_SEC) return;
    collect();
    needed = held();
  }, LOOK_EVERY_MS).unref();
};
