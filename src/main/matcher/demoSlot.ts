import { logger } from '#main/log.ts';
import { broadcast } from '#main/pages.ts';
import { triggerLiteral } from '#main/triggers/triggerPattern.ts';
import { isInlineSteerableCategory } from '#shared/activationModes.ts';
import type { DemoArmRequest, InputLanguageCategory, Resource } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { nfc } from '#shared/text.ts';
import type { MatcherState } from './matcherState.ts';

const log = logger('inlineMatcher');

const DEMO_KEY = 'hello';
const LIFETIME_MS = 24 * 60 * 60 * 1000;
const WATCH_GAP_MS = 1500;

interface Demo {
  key: string;
  prefix: string | null;
  value: string;
  armedAt: number;
  /** The key fires without its prefix too. */
  bareTwin: boolean;
  armedWithTwin: boolean;
}

export type DemoPart = 'bare' | 'symbol' | 'single' | 'later';

/** The tutorial's live trigger: it fires in any application as the user's own do. */
export interface DemoSlot {
  arm(request: Partial<DemoArmRequest>): void;
  disarm(): void;
  setBareTwin(on: boolean): void;
  setBareWatch(on: boolean): void;
  isWatching(): boolean;
  setAttempt(attempt: number | null): void;
  attempt(): number | null;
  /** The armed trigger with its prefix; null while nothing is armed. */
  literal(): string | null;
  literals(): string[];
  isDemoLiteral(typed: string): boolean;
  /** Rows for the index; a demo armed a day ago ends here. */
  liveRows(): Resource[];
  isBare(literal: string): boolean;
  partOf(literal: string): DemoPart;
  /** Tells every window when the demo's key was typed without its prefix. */
  watchBareWord(): void;
}

const row = ({ key, value }: Demo, prefix: string | null): Resource => ({
  id: DEMO_ID,
  key,
  prefix,
  value,
  name: key,
  type: 'text',
  userId: null,
  teamId: null,
  companyId: null,
  teamName: null,
  theme: null,
  language: null,
  terminalType: null,
  tabSize: null,
  aliases: null,
  variableChoices: null,
  updatedAt: null,
  createdAt: null,
});

export const createDemoSlot = (
  state: MatcherState,
  activeCategory: () => InputLanguageCategory | null,
): DemoSlot => {
  let demo: Demo | null = null;
  let watching = false;
  let attempt: number | null = null;
  let watchedAt = 0;

  const isExpired = ({ armedAt }: Demo) => Date.now() - armedAt >= LIFETIME_MS;
  const literals = () => {
    if (!demo) return [];
    const { key, prefix, bareTwin } = demo;
    return prefix && bareTwin ? [triggerLiteral(demo), key] : [triggerLiteral({ key, prefix })];
  };
  const isBare = (literal: string) => !!demo?.prefix && !literal.startsWith(demo.prefix);

  return {
    arm({ key, prefix, value, bareTwin }) {
      const twin = bareTwin === true;
      demo = {
        key: key || DEMO_KEY,
        prefix: prefix || null,
        value: value ?? '',
        armedAt: Date.now(),
        bareTwin: twin,
        armedWithTwin: twin,
      };
    },
    disarm() {
      demo = null;
      watching = false;
      attempt = null;
    },
    setBareTwin(on) {
      if (demo) demo.bareTwin = on;
    },
    setBareWatch(on) {
      watching = on;
    },
    isWatching: () => watching,
    setAttempt(next) {
      attempt = next;
    },
    attempt: () => attempt,
    literal: () => demo && triggerLiteral(demo),
    literals,
    isDemoLiteral(typed) {
      if (!demo) return false;
      const lower = typed.toLowerCase();
      return literals().some((literal) => literal.toLowerCase() === lower);
    },
    liveRows() {
      if (demo && isExpired(demo)) {
        log.info('demoSlot expired (24h) — disarming');
        demo = null;
      }
      if (!demo) return [];
      const { prefix, bareTwin } = demo;
      return prefix && bareTwin ? [row(demo, prefix), row(demo, null)] : [row(demo, prefix)];
    },
    isBare,
    partOf(literal) {
      if (isBare(literal)) return 'bare';
      if (!demo?.armedWithTwin) return 'later';
      return demo.prefix ? 'symbol' : 'single';
    },
    watchBareWord() {
      if (!watching || !demo || isExpired(demo) || state.afterPunctuation) return;
      const key = nfc(demo.key);
      const typed = nfc(state.buffer);
      if ((key === key.toLowerCase() ? typed.toLowerCase() : typed) !== key) return;
      if (!isInlineSteerableCategory(activeCategory())) return;
      const now = Date.now();
      if (now - watchedAt < WATCH_GAP_MS) return;
      watchedAt = now;
      broadcast('DemoBareWatchedEvent', { at: now });
    },
  };
};
