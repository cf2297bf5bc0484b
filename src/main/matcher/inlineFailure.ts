import { broadcast } from '#main/pages.ts';
import type { MatcherDeps } from './matcherDeps.ts';

/** Tells every window, and telemetry, that a typed trigger did not turn into its snippet. */
export const createReportInlineFailure =
  (
    { platform, report, diagnoseInjectionBlock }: MatcherDeps,
    onElevatedBlock: () => void,
  ): ((reason: string) => void) =>
  (reason) => {
    let diagnosis = null;
    if (reason === 'injection_blocked') {
      try {
        diagnosis = diagnoseInjectionBlock?.() ?? null;
      } catch {
        // Without a diagnosis the reason alone is told.
      }
    }
    broadcast('InlineExpansionFailure', { reason, ...diagnosis });
    if (diagnosis?.cause === 'win-uipi') onElevatedBlock();
    const cause = diagnosis?.cause && { cause: diagnosis.cause };
    report('expansion_failed', { mode: 'inline', reason, os: platform, ...cause });
  };
