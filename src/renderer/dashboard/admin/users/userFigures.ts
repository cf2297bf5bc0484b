/** What an account's record tells of how far its user has come with the program. */
import type { AdminAccount, ChurnReason } from '#renderer/dashboard/data/adminRecords.ts';

type Fields = Record<string, unknown>;
const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Counts may come as texts, or be missing. */
const countOf = (value: unknown): number => {
  const number = Math.floor(Number(value));
  return Number.isFinite(number) && number > 0 ? number : 0;
};

const triggersOf = ({ triggersState }: Partial<AdminAccount>): Fields =>
  isRecord(triggersState) ? triggersState : {};

export type TutorialOutcome =
  | { kind: 'none' | 'unknown' }
  | { kind: 'finished' | 'skipped'; step: string | null; stepNumber: number | null; at: string | null };

export const tutorialOutcomeOf = (user: Partial<AdminAccount>): TutorialOutcome => {
  if (!user.resourcesTutorial) return { kind: 'none' };
  const { tutorialOutcome: told } = triggersOf(user);
  if (!isRecord(told) || (told.outcome !== 'finished' && told.outcome !== 'skipped')) {
    return { kind: 'unknown' };
  }
  const { outcome: kind, step, stepNumber, at } = told;
  return {
    kind,
    step: typeof step === 'string' ? step : null,
    stepNumber: Number.isInteger(stepNumber) ? Number(stepNumber) : null,
    at: typeof at === 'string' ? at : null,
  };
};

/** How often the tutorial's snippet was expanded, by lesson; older programs told the total only. */
export const tutorialStepsOf = (user: Partial<AdminAccount>) => {
  const told = triggersOf(user);
  const bare = countOf(told.demoBareExpansions);
  const symbol = countOf(told.demoSymbolExpansions);
  const single = countOf(told.demoSingleExpansions);
  const later = countOf(told.demoLaterExpansions);
  const demo = countOf(told.demoExpansions);
  const parts = bare + symbol + single + later;
  const unsplit = Math.max(0, demo - parts);
  const onePart = single > 0 && bare === 0 && symbol === 0;
  const [step1, step2] =
    parts === 0 && unsplit > 0
      ? ['?', '?']
      : onePart
        ? [String(single), '—']
        : [String(bare), String(symbol)];
  return { bare, symbol, single, later, unsplit, demo, onePart, step1, step2 };
};

export const expansionSplitOf = (user: Partial<AdminAccount>) => {
  const total = countOf(user.resourcesSuccess);
  const demo = countOf(triggersOf(user).demoExpansions);
  return { total, demo, real: Math.max(0, total - demo) };
};

export const consentOf = ({ telemetryConsent }: Partial<AdminAccount>): 'granted' | 'denied' | null =>
  telemetryConsent === 'granted' || telemetryConsent === 'denied' ? telemetryConsent : null;

/** Those of the tutorial may have been counted on several computers: what is left is the most that can be real. */
export const churnExpansionsOf = (left: Partial<ChurnReason>) => {
  if (left.had_expanded == null) return { kind: 'none' } as const;
  const total = countOf(left.expansions);
  if (left.demo_expansions == null) return { kind: 'total', total } as const;
  const demo = countOf(left.demo_expansions);
  return { kind: 'upper-bound', total, demo, realMax: Math.max(0, total - demo) } as const;
};
