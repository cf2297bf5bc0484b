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
  /** Without news anything may have changed. */
  followLibrary(news?: LibraryNews): void;
}

const withNews = (rows: Resource[], { changed, removed }: LibraryNews): Resource[] => {
  const news = new Map(changed.map((row) => [row.id, row]));
  const gone = new Set(removed);
  const next = rows.filter(({ id }) => !gone.has(id)).map((row) => news.get(row.id) ?? row);
  const known = new Set(rows.map(({ id }) => id));
  const added = changed.filter(({ id }) => !known.has(id));
  return added.length > 0 ? [...next, ...added].sort((a, b) => a.id - b.id) : next;
};

const joined = (one: LibraryNews | null, other: LibraryNews): LibraryNews => {
  if (!one) return other;
  const later = new Set([...other.removed, ...other.changed.map(({ id }) => id)]);
  return {
    changed: [...one.changed.filter(({ id }) => !later.has(id)), ...other.changed],
    removed: [...one.removed.filter((id) => !later.has(id)), ...other.removed],
  };
};

export const createRebuildIndex = (parts: RebuildParts): IndexRebuild => {
  const { deps, state, engine, index, demo, learnOwnTriggers, scheduleReadinessPush } = parts;
  const { cache, platform, report, suggestions } = deps;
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
  /** What has come since the running rebuild took its snippets. */
  let since: LibraryNews | null = null;
  let unfinished: LibraryNews | null = null;
  let isRebuilding = false;
  const timers = timerBag();

  const compileOptions = () => ({ fireMode: state.config.expansionStyle, mode: 'inline' }) as const;
  const isFew = ({ changed, removed }: LibraryNews) => changed.length + removed.length <= FEW;

  /** Answers whether a trigger came, went or changed. */
  const putInPlace = ({ changed, removed }: LibraryNews): boolean => {
    const isOurs = (id: number) => id !== DEMO_ID || demo.literal() === null;
    const rows = changed.filter(({ id }) => isOurs(id)).map(snippetRow);
    const ids = removed.filter(isOurs);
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

  const tellSuggestions = (rows: Resource[]) => {
    try {
      suggestions?.rebuildSuggestionIndex(rows, usageCounts());
    } catch (error) {
      log.warn('rebuildSuggestionIndex failed (suggestions stay silent, expansion untouched):', error);
    }
  };

  function* readLibrary(): Steps<Resource[]> {
    if (library && index.size > 0) return library;
    library = null;
    return cache.resourceSteps ? yield* cache.resourceSteps() : cache.getAllResources();
  }

  function* rebuild(): Steps<void> {
    since = null;
    const read = yield* readLibrary();
    const saved: Resource[] = since ? withNews(read, since) : read;
    library = saved;
    since = null;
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
    const missed = since as LibraryNews | null;
    const isOutdated = missed !== null && (!isFew(missed) || putInPlace(missed));
    yield* learnOwnTriggers(library);
    reportEmpty();
    scheduleReadinessPush();
    yield;
    if (isOutdated) rebuildIndexInSlices();
    else tellSuggestions(withDemo(library));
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

  const takeIn = (news: LibraryNews) => {
    if (library) library = withNews(library, news);
    const isNewTrigger = !isFew(news) || putInPlace(news);
    // It looks at the end for what it has missed.
    if (isRebuilding) since = joined(since, news);
    else if (isNewTrigger || !library) rebuildIndexInSlices();
    else tellSuggestions(withDemo(library));
  };

  return {
    rebuildIndex() {
      latest.cancel();
      isRebuilding = false;
      // Nobody follows the library then.
      if (!state.started) library = null;
      runAtOnce(rebuild());
    },
    rebuildIndexInSlices,
    followLibrary(news) {
      timers.stop('unfinished');
      const all = news && joined(unfinished, news);
      unfinished = null;
      if (!all) {
        library = null;
        rebuildIndexInSlices();
      } else if (news.unfinished && index.size > 0) {
        unfinished = all;
        timers.after('unfinished', UNFINISHED_MS, () => {
          unfinished = null;
          if (state.started) takeIn(all);
        });
      } else takeIn(all);
    },
  };
};
