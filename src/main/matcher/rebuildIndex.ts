import type { LibraryNews } from '#main/cache/library.ts';
import { logger } from '#main/log.ts';
import type { ActivationEngine } from '#main/triggers/activationEngine.ts';
import { inPieces, runAtOnce, runInSlices, type Steps } from '#main/triggers/slices.ts';
import { snippetRow, type TriggerIndex } from '#main/triggers/triggerIndex.ts';
import type { SnippetRow } from '#main/triggers/triggerPattern.ts';
import type { Resource } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { DemoSlot } from './demoSlot.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import { isPasting, type MatcherState } from './matcherState.ts';

const log = logger('inlineMatcher');

const FIRST_TRIGGERS_MS = 15;
/** So many snippets are put in place one by one; with more the triggers are compiled anew. */
const FEW = 100;
/** A change that breaks off counts as far as it has come. */
const UNFINISHED_MS = 10_000;

interface RebuildParts {
  deps: MatcherDeps;
  state: MatcherState;
  engine: ActivationEngine;
  index: TriggerIndex;
  demo: DemoSlot;
  learnOwnTriggers(rows: readonly Resource[]): Steps<void>;
  scheduleReadinessPush(): void;
}

/** Brings the engine, the index and the suggestions in step with the user's snippets. */
export interface IndexRebuild {
  rebuildIndex(): void;
  /** Lets keys through meanwhile; the triggers change a moment later, all at once. */
  rebuildIndexInSlices(): void;
  /** Whether the triggers are to change with the library. */
  followLibrary(on: boolean): void;
}

/** By id: the snippet as it is now, or null when it is gone. */
type Changes = Map<number, Resource | null>;

const note = (changes: Changes, { changed, removed }: LibraryNews): Changes => {
  for (const id of removed) changes.set(id, null);
  for (const row of changed) changes.set(row.id, row);
  return changes;
};

function* changeSteps(rows: Resource[], changes: Changes): Steps<Resource[]> {
  const known = new Set<number>();
  const next: Resource[] = [];
  yield* inPieces(rows, (row) => {
    const now = changes.get(row.id);
    if (now !== undefined) known.add(row.id);
    if (now !== null) next.push(now ?? row);
  });
  const before = next.length;
  yield* inPieces([...changes.values()], (row) => {
    if (row && !known.has(row.id)) next.push(row);
  });
  return next.length > before ? next.sort((a, b) => a.id - b.id) : next;
}

/** The rows stand by rising id, so a few changes cost next to nothing. */
const withChanges = (rows: Resource[], changes: Changes): Resource[] => {
  if (changes.size === 0) return rows;
  const next = rows.slice();
  for (const [id, row] of changes) {
    let [at, end] = [0, next.length];
    while (at < end) {
      const middle = (at + end) >> 1;
      if (next[middle]!.id < id) at = middle + 1;
      else end = middle;
    }
    next.splice(at, next[at]?.id === id ? 1 : 0, ...(row ? [row] : []));
  }
  return next;
};

export const createRebuildIndex = (parts: RebuildParts): IndexRebuild => {
  const { deps, state, engine, index, demo, learnOwnTriggers, scheduleReadinessPush } = parts;
  const { cache, cacheEvents, platform, report, suggestions } = deps;
  const latest = requestToken();
  let emptyReported = false;

  const usageCounts = () => {
    try {
      return cache.usageCounts();
    } catch (error) {
      log.warn('usageCounts failed — suggestions stay in alphabetical order:', error);
      return undefined;
    }
  };

  const reportEmpty = () => {
    if (!state.started || !state.config.enabled || index.size > 0) {
      if (index.size > 0) emptyReported = false;
      return;
    }
    log.warn(
      'rebuildIndex produced an empty trie — matcher is enabled but no resources are cached. Manual restart may be required.',
    );
    if (emptyReported) return;
    emptyReported = true;
    report('inline_matcher_index_empty', { os: platform });
  };

  /** The snippets as they are now; null when they have to be read. */
  let library: Resource[] | null = null;
  /** What the next rebuild has to take in, or the running one has missed. */
  let since: Changes = new Map();
  let unfinished: Changes = new Map();
  /** What the suggestions have not heard of yet; null when that is everything. */
  let untold: Changes | null = null;
  let isRebuilding = false;
  let isFollowing = false;
  const timers = timerBag();

  const compileOptions = () => ({ fireMode: state.config.expansionStyle, mode: 'inline' }) as const;

  /** Answers whether a trigger came, went or changed. */
  const putInPlace = (changes: Changes): boolean => {
    const rows: SnippetRow[] = [];
    const ids: number[] = [];
    for (const [id, row] of changes) {
      if (id === DEMO_ID && demo.literal() !== null) continue;
      if (row) rows.push(snippetRow(row));
      else ids.push(id);
    }
    const isNewTrigger = index.change(rows, ids);
    if (isNewTrigger) {
      engine.change(rows, ids, compileOptions());
      scheduleReadinessPush();
    }
    return isNewTrigger;
  };

  const withDemo = (saved: Resource[]): Resource[] => {
    const demoRows = demo.liveRows();
    return demoRows.length > 0 ? [...saved.filter(({ id }) => id !== DEMO_ID), ...demoRows] : saved;
  };

  const tellSuggestions = (saved: Resource[]) => {
    const rows = withDemo(saved);
    const changes = rows === saved && untold && untold.size <= FEW ? untold : undefined;
    // The demo comes and goes without a change in the library.
    untold = rows === saved ? new Map() : null;
    try {
      suggestions?.rebuildSuggestionIndex(rows, usageCounts(), changes);
    } catch (error) {
      log.warn('rebuildSuggestionIndex failed (suggestions stay silent, expansion untouched):', error);
    }
  };

  function* readLibrary(): Steps<Resource[]> {
    if (library && isFollowing && index.size > 0) return library;
    library = null;
    untold = null;
    return cache.resourceSteps ? yield* cache.resourceSteps() : cache.getAllResources();
  }

  function* rebuild(): Steps<void> {
    let saved = yield* readLibrary();
    while (since.size > FEW) {
      const changes = since;
      since = new Map();
      saved = yield* changeSteps(saved, changes);
    }
    saved = withChanges(saved, since);
    library = saved;
    since.clear();
    const resources = withDemo(saved);
    yield;

    const rows: SnippetRow[] = [];
    yield* inPieces(resources, (row) => void rows.push(snippetRow(row)));
    try {
      yield* engine.rebuildSteps(rows, compileOptions());
      yield* index.learnPunctuation(engine.matchStrings);
    } catch (error) {
      yield* index.learnPunctuation([]);
      log.warn('activation engine rebuild failed (legacy index still authoritative):', error);
    }
    yield* index.rebuildSteps(rows);
    const isOutdated = since.size > FEW || putInPlace(since);
    yield* learnOwnTriggers(library);
    reportEmpty();
    scheduleReadinessPush();
    yield;
    if (isOutdated) rebuildIndexInSlices();
    else {
      since.clear();
      tellSuggestions(library);
    }
  }

  const rebuildIndexInSlices = () => {
    const isLatest = latest.next();
    isRebuilding = true;
    runInSlices(rebuild(), {
      isWanted: () => isLatest() && state.started,
      // A snippet on its way must not be overtaken by what the user types on.
      mustWait: () => isPasting(state),
      // Without triggers there is no key to hurry for, and at the start everything else comes after them.
      ...(index.size === 0 && { firstMs: FIRST_TRIGGERS_MS }),
    })
      .catch((error) => {
        log.error('the triggers could not be rebuilt:', error);
      })
      .finally(() => {
        if (isLatest()) isRebuilding = false;
      });
  };

  const takeIn = (changes: Changes) => {
    if (since.size === 0) since = changes;
    else for (const [id, row] of changes) since.set(id, row);
    const areFew = changes.size <= FEW;
    if (!areFew) untold = null;
    else if (untold) for (const [id, row] of changes) untold.set(id, row);
    if (areFew && library) library = withChanges(library, changes);
    const isNewTrigger = !areFew || putInPlace(changes);
    // It looks at the end for what it has missed.
    if (isRebuilding) return;
    if (isNewTrigger || !library) {
      rebuildIndexInSlices();
      return;
    }
    since.clear();
    tellSuggestions(library);
  };

  const onNews = (news?: LibraryNews) => {
    timers.stop('unfinished');
    const changes = news && note(unfinished, news);
    unfinished = new Map();
    if (!changes) {
      library = null;
      since.clear();
      rebuildIndexInSlices();
    } else if (news.unfinished && index.size > 0) {
      unfinished = changes;
      timers.after('unfinished', UNFINISHED_MS, () => {
        unfinished = new Map();
        if (state.started) takeIn(changes);
      });
    } else takeIn(changes);
  };

  return {
    rebuildIndex() {
      latest.cancel();
      isRebuilding = false;
      runAtOnce(rebuild());
    },
    rebuildIndexInSlices,
    followLibrary(on) {
      // What was read before may have changed unheard.
      if (!isFollowing) {
        library = null;
        since.clear();
      }
      isFollowing = on;
      unfinished = new Map();
      cacheEvents.off('cache-changed', onNews);
      if (on) cacheEvents.on('cache-changed', onNews);
      else timers.stopAll();
    },
  };
};
