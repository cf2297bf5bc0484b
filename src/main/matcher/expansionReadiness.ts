import { logger } from '#main/log.ts';
import { broadcast } from '#main/pages.ts';
import type { TriggerIndex } from '#main/triggers/triggerIndex.ts';
import type { ExpansionReadinessSnapshot } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { DemoSlot } from './demoSlot.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import type { MatcherState } from './matcherState.ts';
import { isStarterPrefix, type OwnTrigger, oncePerList, prefixInKey } from './starterPrefixes.ts';

const log = logger('expansionReadiness');

const PUSH_AFTER_MS = 300;

/** Tells the pages which prefix starts a trigger, and how it is typed on the keyboard in use. */
export interface ExpansionReadiness {
  getSnapshot(): ExpansionReadinessSnapshot;
  setAccountPrefix(prefix: string | null): void;
  scheduleReadinessPush(): void;
  /** The decoder has read another layout. */
  notifyLayoutCommitted(): void;
}

interface ReadinessParts {
  layout: MatcherDeps['layout'];
  ownTriggers(): OwnTrigger[];
  state: MatcherState;
  index: TriggerIndex;
  demo: DemoSlot;
}

const attempt = <T>(question: () => T): T | null => {
  try {
    return question();
  } catch {
    return null;
  }
};

export const createExpansionReadiness = (parts: ReadinessParts): ExpansionReadiness => {
  const { layout, ownTriggers, state, index, demo } = parts;
  const timers = timerBag();
  let accountPrefix: string | null = null;
  let lastLayoutId = '';
  let lastPushed = '';

  const prefixesIn = oncePerList((rows) => {
    const kept = new Set<string>();
    let legacy = false;
    for (const row of rows) {
      const own = row.prefix?.trim();
      const prefix = own || prefixInKey(row);
      if (!prefix || !isStarterPrefix(prefix)) continue;
      kept.add(prefix);
      legacy ||= !own;
    }
    return { prefixes: [...kept], legacy };
  });
  /** The prefixes that the user's triggers start with; null when there are none to read. */
  const carriedPrefixes = () => {
    const rows = attempt(ownTriggers) ?? [];
    return rows.length === 0 ? null : prefixesIn(rows);
  };

  const choosePrefix = (): Pick<ExpansionReadinessSnapshot, 'prefix' | 'prefixSource' | 'reason'> => {
    const carried = carriedPrefixes();
    const teach = attempt(() => layout.getPrefixToTeach(carried?.prefixes ?? null));
    if (teach) {
      if (!carried) return { prefix: teach, prefixSource: 'fresh', reason: 'layout-fresh' };
      const prefixSource = carried.legacy ? 'rows-legacy' : 'rows';
      return { prefix: teach, prefixSource, reason: 'prefix-to-teach' };
    }
    if (carried?.prefixes.length === 0) return { prefix: null, prefixSource: 'none', reason: 'rows-bare' };
    if (accountPrefix) {
      return { prefix: accountPrefix, prefixSource: 'account', reason: 'triggersState.inlinePrefix' };
    }
    return { prefix: null, prefixSource: 'none', reason: carried ? 'ipc-empty' : 'ipc-null' };
  };

  const getSnapshot = (): ExpansionReadinessSnapshot => {
    const { prefix, prefixSource, reason } = choosePrefix();
    const combo = prefix ? attempt(() => layout.keyComboForChar(prefix)) : null;
    const literals = demo.literals();
    return {
      prefix,
      prefixSource,
      literal: demo.literal() ?? prefix,
      canType: prefix ? attempt(() => layout.canTypeChar(prefix, false)) : null,
      combo:
        prefix && combo?.base && combo.modifier
          ? { symbol: prefix, base: combo.base, modifier: combo.modifier }
          : null,
      layoutId: attempt(() => layout.getCurrentLayoutId()) || null,
      demoArmed: literals.length > 0,
      demoBareArmed: literals.length > 1,
      indexSize: index.size,
      matcherEnabled: state.config.enabled,
      reason,
      category: attempt(() => layout.getActiveInputLanguageCategory()),
      cjkLanguage: attempt(() => layout.getActiveCjkLanguage()),
      isLatin: attempt(() => layout.isCurrentKeyboardLatin()),
    };
  };

  const push = () => {
    try {
      const snapshot = getSnapshot();
      const text = JSON.stringify(snapshot);
      if (text === lastPushed) return;
      lastPushed = text;
      broadcast('ExpansionReadinessChanged', snapshot);
    } catch (error) {
      log.warn('push failed:', error);
    }
  };
  const scheduleReadinessPush = () => timers.after('push', PUSH_AFTER_MS, push);

  return {
    getSnapshot,
    setAccountPrefix(prefix) {
      accountPrefix = prefix || null;
      scheduleReadinessPush();
    },
    scheduleReadinessPush,
    notifyLayoutCommitted() {
      const id = attempt(() => layout.getCurrentLayoutId()) ?? '';
      if (id === lastLayoutId) return;
      lastLayoutId = id;
      scheduleReadinessPush();
    },
  };
};
