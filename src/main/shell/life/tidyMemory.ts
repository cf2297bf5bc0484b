/**
 * The engine clears away old garbage only once there is much of it, and a program that runs all day would hold that
 * memory. Here it goes while the user's hands rest, since everything stands still meanwhile.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { foreignFunctions } from '#main/ports/foreignFunctions.ts';

const LOOK_EVERY_MS = 5_000;
const REST_SEC = 5;
const MOST_GARBAGE = 8 * 1024 * 1024;
/** What is free goes back to the system a moment later. */
const SETTLE_MS = 1000;
// Else the room for new things stays as large as it once had to be.
const THOROUGHLY = { type: 'major', flavor: 'last-resort' };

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
  const collect = runInNewContext('gc') as (how: typeof THOROUGHLY) => void;
  return {
    // The engine's own count leaves out what it keeps in store.
    held: () => process.memoryUsage.rss(),
    collect() {
      collect(THOROUGHLY);
      returnFreed();
    },
  };
};

export const tidyMemory = (idleSec: () => number, { held, collect } = engine()): void => {
  let needed = 0;
  setInterval(() => {
    if (idleSec() < REST_SEC || held() - needed < MOST_GARBAGE) return;
    collect();
    setTimeout(() => {
      needed = held();
    }, SETTLE_MS).unref();
  }, LOOK_EVERY_MS).unref();
};
