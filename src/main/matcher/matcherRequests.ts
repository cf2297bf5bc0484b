import type { RequestHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import type { Id } from '#shared/records.ts';
import type { InlineMatcher } from './createInlineMatcher.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import { sanitizeInlineMatcherConfig } from './sanitizeInlineMatcherConfig.ts';
import { rowStarterPrefixes } from './starterPrefixes.ts';

const log = logger('inlineMatcher');

const DONE = { ok: true } as const;
const UNDECIDED = { decided: false, needsHeal: false, newPrefix: ';', keepPrefixes: [] };
const NO_DEMO = { armed: false, literal: null, indexSize: 0 };

/** Questions that never fail: a page gets the fallback, and the log each different failure once. */
const guard = () => {
  const lastMessages = new Map<string, string>();
  return <A extends unknown[], T>(name: string, fallback: T, ask: (...args: A) => T) =>
    (...args: A): T => {
      try {
        return ask(...args);
      } catch (error) {
        const message = error instanceof Error ? error.message : String(error);
        if (lastMessages.get(name) !== message) {
          lastMessages.set(name, message);
          log.warn(`[${name}] probe failed, answering ${JSON.stringify(fallback)}: ${message}`);
        }
        return fallback;
      }
    };
};

/** What pages may ask and tell the matcher. */
export const matcherRequests = (
  matcher: InlineMatcher,
  { layout, cache }: Pick<MatcherDeps, 'layout' | 'cache'>,
) => {
  const guarded = guard();
  /** Pages ask about the keyboard as it is now, also when nobody has typed since it changed. */
  const askLayout = <A extends unknown[], T>(name: string, fallback: T, ask: (...args: A) => T) =>
    guarded(name, fallback, (...args: A) => {
      layout.refreshNow();
      return ask(...args);
    });
  const carriedPrefixes = () => rowStarterPrefixes(matcher.ownTriggers);

  const prefixToTeach = (userId?: Id) => {
    const owner = cache.getCurrentUserId();
    // Texts, since ids come as numbers and as texts.
    const foreign = userId !== undefined && String(owner) !== String(userId);
    const prefixes = foreign ? null : carriedPrefixes();
    const answer = layout.getPrefixToTeach(prefixes);
    log.info(
      `readPrefixToTeach: ${answer} user=${userId} owner=${owner} foreign=${foreign} rows=${prefixes?.join(' ')}`,
    );
    return answer;
  };

  return {
    startMatcher() {
      matcher.start();
      return DONE;
    },
    stopMatcher() {
      matcher.stop();
      return DONE;
    },
    configureMatcher(config) {
      matcher.setConfig(sanitizeInlineMatcherConfig(config));
      return DONE;
    },
    suppressMatcher(on) {
      matcher.setSuppressed(Boolean(on));
      return DONE;
    },
    readExpansionWarning: () => matcher.warning(),
    readMatcherStats: () => matcher.getStats(),
    readMatcherDiagnostics: () => matcher.getDiagnostics(),

    readInputLanguageCategory: guarded('readInputLanguageCategory', null, () =>
      layout.getActiveInputLanguageCategory(),
    ),
    readCjkLanguage: guarded('readCjkLanguage', null, () => layout.getActiveCjkLanguage()),
    readKeyboardLayoutLabel: askLayout('readKeyboardLayoutLabel', null, () =>
      layout.getActiveKeyboardLayoutLabel(),
    ),
    readKeyboardIsLatin: askLayout('readKeyboardIsLatin', null, () => layout.isCurrentKeyboardLatin()),
    checkCanTypeChar: askLayout('checkCanTypeChar', null, (char: string) =>
      layout.canTypeChar(String(char), false),
    ),
    checkCanTypeBaseChar: askLayout('checkCanTypeBaseChar', null, (char: string) =>
      layout.canTypeChar(String(char), true),
    ),
    checkCanTypeWordOnAnyLayout: askLayout('checkCanTypeWordOnAnyLayout', null, (word?: string) =>
      layout.canTypeWordOnAnyLayout(String(word ?? '')),
    ),
    readBaseLetters: askLayout('readBaseLetters', null, () => layout.sampleBaseLetters()),
    readKeyComboForChar: askLayout('readKeyComboForChar', null, (char: string) => {
      const combo = layout.keyComboForChar(String(char));
      return combo && { symbol: String(char), ...combo };
    }),
    readStarterPrefixHealAdvice: askLayout('readStarterPrefixHealAdvice', UNDECIDED, (prefixes?: string[]) =>
      layout.getStarterPrefixHealAdvice(prefixes?.length ? prefixes : carriedPrefixes()),
    ),
    readPrefixToTeach: askLayout('readPrefixToTeach', null, (who?: { userId: Id }) =>
      prefixToTeach(who?.userId),
    ),

    armTutorialDemo: guarded('armTutorialDemo', { ...NO_DEMO, literal: '' }, (request) =>
      matcher.demo.arm(request ?? {}),
    ),
    disarmTutorialDemo: guarded('disarmTutorialDemo', NO_DEMO, () => matcher.demo.disarm()),
    toggleDemoBareTwin: guarded('toggleDemoBareTwin', { armed: false, literals: [] }, (toggle) =>
      matcher.demo.setBareTwin(toggle?.on === true),
    ),
    toggleDemoBareWatch: guarded('toggleDemoBareWatch', { armed: false, watching: false }, (toggle) =>
      matcher.demo.setBareWatch(toggle?.on === true),
    ),
    recordDemoAttempt: guarded('recordDemoAttempt', { attempt: null }, ({ attempt }) =>
      matcher.demo.setAttempt(attempt),
    ),

    readExpansionReadiness: () => matcher.readiness.getSnapshot(),
    setAccountTriggerPrefix(prefix) {
      matcher.readiness.setAccountPrefix(prefix);
      return DONE;
    },
  } satisfies Partial<RequestHandlers>;
};
