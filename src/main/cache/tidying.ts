import { logger } from '#main/log.ts';
import { runInSlices } from '#main/triggers/slices.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { Library } from './library.ts';
import { startTidying } from './tidy.ts';

const TIDY_AFTER_MS = 1000;
const LONG_LOG_BYTES = 2_000_000;
const MERGE_AFTER_MS = 5 * 60 * 1000;
/** To join the parts of the search index is to write it anew: a large one at most once a day. */
const LARGE_FILE_BYTES = 10_000_000;
const MERGE_LARGE_EVERY_MS = 24 * 60 * 60 * 1000;

const log = logger('resourceCache');

/** Decides when the cache file needs a thread's work, and does without one where none can start. */
export const createTidying = (
  current: () => Library | null,
  onLibrary: (otherwise: undefined, use: (library: Library) => void) => void,
) => {
  const timers = timerBag();
  /** What was deleted stands in the log, too, until it is emptied. */
  let logHoldsDeleted = false;
  let running: ReturnType<typeof startTidying> | null = null;

  const tidyHere = async (library: Library) => {
    const isOpen = () => current() === library;
    await runInSlices(library.catchUpIndex(), { isWanted: isOpen, mustWait: () => false });
    if (isOpen()) library.emptyLog();
  };

  const run = async (library: Library, merges: boolean) => {
    logHoldsDeleted = false;
    const mine = startTidying({ file: library.path, merges });
    running = mine;
    const failure = await mine.ended;
    if (running !== mine) return;
    running = null;
    if (failure) {
      log.warn('the cache file is tidied up here, since the thread for it failed:', failure);
      await tidyHere(library);
      return;
    }
    if (merges) library.writeMeta('index_merged_at', new Date().toISOString());
    tidySoon();
  };
  const start = (library: Library, merges: boolean) => {
    run(library, merges).catch((error) => log.warn('the cache file was not tidied up:', error));
  };

  const look = (use: (library: Library) => void) => {
    try {
      onLibrary(undefined, use);
    } catch (error) {
      log.warn('the cache file was not tidied up:', error);
    }
  };

  /** Not while a large library still comes in: the thread would keep it from being written. */
  const tidySoon = () => {
    timers.after('tidy', TIDY_AFTER_MS, () => {
      if (running) return tidySoon();
      look((library) => {
        if (logHoldsDeleted || library.logLength() > LONG_LOG_BYTES || library.isIndexBehind()) {
          start(library, false);
        }
      });
    });
  };
  const mergeWhenQuiet = () => {
    timers.after('merge', MERGE_AFTER_MS, () => {
      if (running) return mergeWhenQuiet();
      look((library) => {
        const merged = Date.parse(library.readMeta('index_merged_at') ?? '') || 0;
        if (library.fileSize() < LARGE_FILE_BYTES || Date.now() - merged >= MERGE_LARGE_EVERY_MS) {
          start(library, true);
        }
      });
    });
  };

  return {
    afterChange(hasDeleted: boolean) {
      logHoldsDeleted ||= hasDeleted;
      tidySoon();
      mergeWhenQuiet();
    },
    /** A counted use is written as well. */
    afterUse: tidySoon,
    stop() {
      timers.stopAll();
      running?.stop();
      running = null;
    },
  };
};
