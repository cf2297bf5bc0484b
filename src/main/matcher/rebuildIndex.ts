import { logger } from '#main/log.ts';
import type { ActivationEngine } from './activationEngine.ts';
import { DEMO_ID, type DemoSlot } from './demoSlot.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import type { MatcherState } from './matcherState.ts';
import { snippetRow, type TriggerIndex } from './triggerIndex.ts';

const log = logger('inlineMatcher');

interface RebuildParts {
  deps: MatcherDeps;
  state: MatcherState;
  engine: ActivationEngine;
  index: TriggerIndex;
  demo: DemoSlot;
  scheduleReadinessPush(): void;
}

/** Brings the engine, the index and the suggestions in step with the user's snippets. */
export const createRebuildIndex = (parts: RebuildParts): (() => void) => {
  const { deps, state, engine, index, demo, scheduleReadinessPush } = parts;
  const { cache, platform, report, suggestions } = deps;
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

  return () => {
    const demoRows = demo.liveRows();
    const saved = cache.getAllResources();
    const resources =
      demoRows.length > 0 ? [...saved.filter(({ id }) => id !== DEMO_ID), ...demoRows] : saved;
    if (suggestions) {
      try {
        suggestions.rebuildSuggestionIndex(resources, usageCounts());
      } catch (error) {
        log.warn('rebuildSuggestionIndex failed (suggestions stay silent, expansion untouched):', error);
      }
    }

    const rows = resources.map(snippetRow);
    try {
      engine.rebuild(rows, { fireMode: state.config.expansionStyle, mode: 'inline' });
      index.learnPunctuation(engine.matchStrings);
    } catch (error) {
      index.learnPunctuation([]);
      log.warn('activation engine rebuild failed (legacy index still authoritative):', error);
    }
    index.rebuild(rows);
    reportEmpty();
    scheduleReadinessPush();
  };
};
