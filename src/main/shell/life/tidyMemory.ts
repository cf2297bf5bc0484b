/**
 * The engine clears away old garbage only once there is much of it, and a program that runs all day would hold that
 * memory. Here it goes while the user's hands rest, since everything stands still meanwhile.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { foreignFunctions } from '#main/ports/foreignFunctions.ts';
import { liveWindow } from '#main/shell/windows/windowSlots.ts';

const LOOK_EVERY_MS = 10_000;
const REST_SEC = 5;
/** For two looks: later in a rest nothing new has come. */
const PAGES_SETTLE_SEC = 20;
const MOST_GARBAGE = 8 * 1024 * 1024;
/** Compiled code goes with it, and the next hotkey takes 10 ms longer: only after much work. */
const MOST_IN_PAGES = 24 * 1024 * 1024;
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

// Only on a turn of its own can the engine move together what is left.
const IN_PAGES = { ...THOROUGHLY, execution: 'async' };
/** They judge by themselves: a few windows that were used leave more there than an hour leaves here. */
const TIDY_PAGES = `(async () => {
  const held = () => performance.memory.usedJSHeapSize;
  if (!globalThis.gc || held() - (globalThis.neededMemory ?? 0) < ${MOST_IN_PAGES}) return;
  await gc(${JSON.stringify(IN_PAGES)});
  globalThis.neededMemory = held();
})()`;

/** All pages live in one process, so any of them does it for the others. */
const tidyPages = () => {
  liveWindow('MainWindow')
    ?.webContents.executeJavaScript(TIDY_PAGES)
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
    if (idle < REST_SEC) return;
    if (idle < REST_SEC + PAGES_SETTLE_SEC) tidyPages();
    if (held() - needed < MOST_GARBAGE) return;
    collect();
    setTimeout(() => {
      needed = held();
    }, SETTLE_MS).unref();
  }, LOOK_EVERY_MS).unref();
};
