/** What one layout has shown, as the report lists it. */
import { ask } from '#renderer/foundation/bridge.ts';
import { NO_INLINE_STEERED_CATS } from '#shared/activationModes.ts';
import type {
  ExpansionReadinessSnapshot,
  InlineMatcherDiagnostics,
  InputLanguageCategory,
} from '#shared/records.ts';
import type { LayoutAdviceReport } from '#shared/selfTest.ts';
import { type DemoSpec, resolveDemoSpec } from '#shared/tutorial/demoCatalogue.ts';
import type { SweepLayoutRow } from './sweepLayouts.ts';
import type { RowContext } from './sweepTools.ts';
import { type RowStatus, rowStatus, type SweepVerdict } from './verdicts.ts';

const MOST_EVENTS = 60;

export interface SweepRowResult {
  id: string;
  name: string;
  tier: number;
  klid: string | null;
  xkb: string | null;
  users: string[];
  category: InputLanguageCategory | null;
  isLatin: boolean | null;
  /** No trigger can be typed in this script: the hotkey is for it. */
  steered: boolean;
  checks: Record<string, SweepVerdict>;
  telemetry: {
    diagnostics: InlineMatcherDiagnostics | null;
    readiness: ExpansionReadinessSnapshot | null;
    events: unknown[];
  };
  status: RowStatus;
  durationMs: number;
  skipped: string | null;
  label?: string | null;
  foreground?: string | null;
  demo?: { key: string; literal: string; teach: string | null; valueChars: number };
  foregroundLost?: boolean;
  failDetail?: string;
}

export const emptyResult = (row: SweepLayoutRow): SweepRowResult => ({
  id: row.id,
  name: row.name,
  tier: row.tier,
  klid: row.klid ?? null,
  xkb: row.xkb ?? null,
  users: row.users ?? [],
  category: null,
  isLatin: null,
  steered: false,
  checks: {},
  telemetry: { diagnostics: null, readiness: null, events: [] },
  status: 'skip',
  durationMs: 0,
  skipped: null,
});

export const noteReport = (result: SweepRowResult, report: LayoutAdviceReport | undefined): void => {
  if (!report) return;
  const { klid, category, isLatin, label, foreground } = report;
  Object.assign(result, { klid: klid || result.klid, category, isLatin, label, foreground });
};

/** Answers how to end the row, with or without a reason to stop early. */
export const beginRow = (row: SweepLayoutRow, context: RowContext) => {
  const startedAt = performance.now();
  const result = emptyResult(row);
  context.events = [];
  const finish = (skipped: string | null = null): SweepRowResult => {
    result.skipped = skipped;
    result.status = rowStatus(result.checks, result);
    result.telemetry.events = context.events.slice(0, MOST_EVENTS);
    result.durationMs = Math.round(performance.now() - startedAt);
    return result;
  };
  return { result, finish };
};

export const isSteered = (category: InputLanguageCategory | null): boolean =>
  category !== null && (category === 'cjk' || NO_INLINE_STEERED_CATS.includes(category));

export const chooseDemo = async (category: InputLanguageCategory | null): Promise<DemoSpec> =>
  resolveDemoSpec(category, (await ask('readCjkLanguage')) ?? null);
