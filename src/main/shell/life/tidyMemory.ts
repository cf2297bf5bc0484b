/**
 * The engine clears away old garbage only once there is much of it, and a program that runs all day would hold that
 * memory. Here it goes while the user's hands rest, since everything stands still meanwhile.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { foreignFunctions } from '#main/ports/foreignFunctions.ts';
import { liveWindows } from '#main/shell/windows/windowSlots.ts';

const LOOK_EVERY_MS = 5_000;
const REST_SEC = 5;
const MOST_GARBAGE = 8 * 1024 * 1024;
/** Once nobody can notice the moment that clearing up takes. */
const MOST_GARBAGE_AT_REST = 2 * 1024 * 1024;
/** What is free goes back to the system a moment later. */
const SETTLE_MS = 1000;
/** Much longer than somebody thinks between two words. */
const LONG_REST_SEC = 20;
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
  // Left to itself the engine does the same after a busy moment, also while somebody types.
  setFlagsFromString('--memory-reducer-gc-count=0');
  // The more room there is for new things, the longer it takes to look through them, and a library that comes in fills it.
  setFlagsFromString('--semi-space-growth-factor=1');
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
    const idle = idleSec();
    const most = idle < LONG_REST_SEC ? MOST_GARBAGE : MOST_GARBAGE_AT_REST;
    if (idle < REST_SEC || held() - needed < most) return;
    collect();
    setTimeout(() => {
      needed = held();
    }, SETTLE_MS).unref();
  }, LOOK_EVERY_MS).unref();
};

const clearPages = () => {
  // The windows share one engine, so any of them clears up for all.
  const [[, window] = []] = liveWindows();
  window?.webContents.executeJavaScript(`globalThis.gc?.(${JSON.stringify(THOROUGHLY)})`).catch(() => {});
};

/** Once after each time that the user has done something: a page stands still for longer. */
export const tidyPages = (idleSec: () => number, clear = clearPages): void => {
  let isUntidy = true;
  setInterval(() => {
    const rests = idleSec() >= LONG_REST_SEC;
    if (rests && isUntidy) clear();
    isUntidy = !rests;
  }, LOOK_EVERY_MS).unref();
};
