import { logger } from '#main/log.ts';
import { runInSlices, type Steps } from '#main/triggers/slices.ts';
import type { Resource } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import type { SuggestionEngine } from './suggestionEngine.ts';

const log = logger('suggestions');

export interface Library {
  rows: readonly Resource[];
  usage: ReadonlyMap<number, number> | undefined;
}

/** By id: the snippet as it is now, or null when it is gone. */
export type Changes = ReadonlyMap<number, Resource | null>;

export interface SuggestionIndexDeps {
  engine: SuggestionEngine;
  /** While a snippet is on its way nothing else may keep the program busy. */
  mustWait(): boolean;
  readLibrary(): Steps<Library>;
}

/** Keeps what the engine searches as new as the library, and empty while nobody wants suggestions. */
export const createSuggestionIndex = ({ engine, mustWait, readLibrary }: SuggestionIndexDeps) => {
  const working = requestToken();
  let isBuilt = false;
  let isWorking = false;
  /** What the engine has yet to take in: the whole library where no changes are named. */
  let waiting: { library: Library | null; changes: Changes | null } | null = null;

  function* work(): Steps<void> {
    while (waiting) {
      const { library, changes }: NonNullable<typeof waiting> = waiting;
      waiting = null;
      if (library && changes && (yield* engine.changeSteps(changes, library.usage))) continue;
      const { rows, usage } = library ?? (yield* readLibrary());
      yield* engine.rebuildSteps(rows, usage);
    }
  }
  const start = () => {
    const isWanted = working.next();
    isWorking = true;
    runInSlices(work(), { isWanted, mustWait })
      .catch((error) => log.warn('rebuild failed — popup stays silent:', error))
      .finally(() => {
        if (isWanted()) isWorking = false;
      });
  };
  /** Reads the library on this computer when none is given. */
  const build = (library: Library | null) => {
    isBuilt = true;
    waiting = { library, changes: null };
    start();
  };

  return {
    build,
    /** A library that differs only so from the one before. */
    change(library: Library, changes: Changes) {
      if (!isBuilt) return build(library);
      const all = waiting ? waiting.changes && new Map([...waiting.changes, ...changes]) : changes;
      waiting = { library, changes: all };
      if (!isWorking) start();
    },
    buildOnce() {
      if (!isBuilt) build(null);
    },
    /** The library has changed while nobody needed it. */
    outdate() {
      isBuilt = false;
    },
    clear() {
      working.cancel();
      isWorking = false;
      waiting = null;
      engine.clear();
      isBuilt = false;
    },
  };
};
