/**
 * The engine clears away old garbage only once there is much of it, and a program that runs all day would hold that
 * memory. Here it goes while the user's hands rest, since everything stands still meanwhile.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { foreignFunctions } from '#main/ports/foreignFunctions.ts';
import { liveWindow } from '#main/shell/windows/windowSlots.ts';

const LOOK_EVERY_MS = 5_000;
const REST_SEC = 5;
/** Pages clear up in 50 ms. Who waits for longer finds the little that stays strewn over all the room there was. */
const PAGES_REST_SEC = 2;
/** The pages' compiled code goes only now: the next hotkey takes 10 ms longer without it. */
const LONG_REST_SEC = 20;
/** Later in a rest nothing new has come. */
const PAGES_SETTLE_SEC = 20;
const MOST_GARBAGE = 8 * 1024 * 1024;
const MOST_IN_PAGES = 1024 * 1024;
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

/**
 * They judge by themselves, and by little: documents that were used leave far more outside of the scripts' own heap.
 * After any other clearing a thorough one is due. Only on a turn of its own can the engine move together what is left.
 */
const tidyingPages = (flavor: 'regular' | 'last-resort') => `(async () => {
  const needed = globalThis.neededMemory?.['${flavor}'] ?? 0;
  if (!globalThis.gc || performance.memory.usedJSHeapSize - needed < ${MOST_IN_PAGES}) return;
  await gc({ type: 'major', flavor: '${flavor}', execution: 'async' });
  const regular = performance.memory.usedJSHeapSize;
  globalThis.neededMemory = { regular, 'last-resort': ${flavor === 'regular' ? 0 : 'regular'} };
})()`;
const IN_SHORT_REST = tidyingPages('regular');
const IN_LONG_REST = tidyingPages('last-resort');

/** All pages live in one process, so any of them does it for the others. */
const tidyPages = (thoroughly: boolean) => {
  liveWindow('MainWindow')
    ?.webContents.executeJavaScript(thoroughly ? IN_LONG_REST : IN_SHORT_REST)
    .catch(() => {});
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
    tidyPages,
  };
};

export const tidyMemory = (idleSec: () => number, { held, collect, tidyPages } = engine()): void => {
  let needed = 0;
  setInterval(() => {
    const idle = idleSec();
    if (idle >= PAGES_REST_SEC && idle < LONG_REST_SEC + PAGES_SETTLE_SEC) tidyPages(idle >= LONG_REST_SEC);
    if (idle < REST_SEC || held() - needed < MOST_GARBAGE) return;
    collect();
    setTimeout(() => {
      needed = held();
    }, SETTLE_MS).unref();
  }, LOOK_EVERY_MS).unref();
};
