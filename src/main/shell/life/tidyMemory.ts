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
/** The pages' compiled code goes only now: the next hotkey takes 10 ms longer without it. */
const LONG_REST_SEC = 20;
/** For two looks: later in a rest nothing new has come. */
const PAGES_SETTLE_SEC = 20;
const MOST_GARBAGE = 8 * 1024 * 1024;
/** The pages' own, in a long rest: one window that was used leaves as much. */
const MOST_IN_LONG_REST = 2 * 1024 * 1024;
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
 * They judge by themselves: a few windows that were used leave more there than an hour leaves here. Only on a turn of
 * its own can the engine move together what is left.
 */
const tidyingPages = (flavor: 'regular' | 'last-resort', most: number) => `(async () => {
  const needed = (globalThis.neededMemory ??= {});
  if (!globalThis.gc || performance.memory.usedJSHeapSize - (needed['${flavor}'] ?? 0) < ${most}) return;
  await gc({ type: 'major', flavor: '${flavor}', execution: 'async' });
  for (const kind of ['regular', '${flavor}']) needed[kind] = performance.memory.usedJSHeapSize;
})()`;
const IN_SHORT_REST = tidyingPages('regular', MOST_GARBAGE);
const IN_LONG_REST = tidyingPages('last-resort', MOST_IN_LONG_REST);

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
    if (idle < REST_SEC) return;
    if (idle < LONG_REST_SEC + PAGES_SETTLE_SEC) tidyPages(idle >= LONG_REST_SEC);
    if (held() - needed < MOST_GARBAGE) return;
    collect();
    setTimeout(() => {
      needed = held();
    }, SETTLE_MS).unref();
  }, LOOK_EVERY_MS).unref();
};
