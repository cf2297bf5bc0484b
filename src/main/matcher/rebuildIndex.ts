import { logger } from '#main/log.ts';
import type { ActivationEngine } from '#main/triggers/activationEngine.ts';
import { inPieces, runAtOnce, runInSlices, type Steps } from '#main/triggers/slices.ts';
import { snippetRow, type TriggerIndex } from '#main/triggers/triggerIndex.ts';
import type { SnippetRow } from '#main/triggers/triggerPattern.ts';
import type { Resource } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import type { DemoSlot } from './demoSlot.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import { isPasting, type MatcherState } from './matcherState.ts';

const log = logger('inlineMatcher');

const FIRST_TRIGGERS_MS = 15;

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
}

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

  function* rebuild(): Steps<void> {
    const demoRows = demo.liveRows();
    const saved = cache.resourceSteps ? yield* cache.resourceSteps() : cache.getAllResources();
    const resources =
      demoRows.length > 0 ? [...saved.filter(({ id }) => id !== DEMO_ID), ...demoRows] : saved;
    yield;
    if (suggestions) {
      try {
        suggestions.rebuildSuggestionIndex(resources, usageCounts());
      } catch (error) {
        log.warn('rebuildSuggestionIndex failed (suggestions stay silent, expansion untouched):', error);
      }
      yield;
    }

    const rows: SnippetRow[] = [];
    yield* inPieces(resources, (row) => void rows.push(snippetRow(row)));
    try {
      yield* engine.rebuildSteps(rows, { fireMode: state.config.expansionStyle, mode: 'inline' });
      yield* index.learnPunctuation(engine.matchStrings);
    } catch (error) {
      yield* index.learnPunctuation([]);
      log.warn('activation engine rebuild failed (legacy index still authoritative):', error);
    }
    yield* index.rebuildSteps(rows);
    yield* learnOwnTriggers(saved);
    reportEmpty();
    scheduleReadinessPush();
  }

  return {
    rebuildIndex() {
      latest.cancel();
      runAtOnce(rebuild());
    },
    rebuildIndexInSlices() {
      const isLatest = latest.next();
      runInSlices(rebuild(), {
        isWanted: () => isLatest() && state.started,
        // A snippet on its way must not be overtaken by what the user types on.
        mustWait: () => isPasting(state),
        // Without triggers there is no key to hurry for, and at the start everything else comes after them.
        ...(index.size === 0 && { firstMs: FIRST_TRIGGERS_MS }),
      }).catch((error) => {
        log.error('the triggers could not be rebuilt:', error);
      });
    },
  };
};
