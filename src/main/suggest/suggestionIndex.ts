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

export interface SuggestionIndexDeps {
  engine: SuggestionEngine;
  /** While a snippet is on its way nothing else may keep the program busy. */
  mustWait(): boolean;
  readLibrary(): Steps<Library>;
}

/** Keeps what the engine searches as new as the library, and empty while nobody wants suggestions. */
export const createSuggestionIndex = ({ engine, mustWait, readLibrary }: SuggestionIndexDeps) => {
  const rebuilding = requestToken();
  let isBuilt = false;

  function* rebuild(library: Library | null): Steps<void> {
    const { rows, usage } = library ?? (yield* readLibrary());
    yield* engine.rebuildSteps(rows, usage);
  }
  /** Reads the library on this computer when none is given. */
  const build = (library: Library | null) => {
    const isWanted = rebuilding.next();
    isBuilt = true;
    runInSlices(rebuild(library), { isWanted, mustWait }).catch((error) =>
      log.warn('rebuild failed — popup stays silent:', error),
    );
  };

  return {
    build,
    buildOnce() {
      if (!isBuilt) build(null);
    },
    /** The library has changed while nobody needed it. */
    outdate() {
      isBuilt = false;
    },
    clear() {
      rebuilding.cancel();
      engine.clear();
      isBuilt = false;
    },
  };
};
