/** Two small notes to the server that nobody waits for. */
import { apiClient } from '../apiClient.ts';
import { authService } from '../authService.ts';
import { asFailure } from '../requestPolicy.ts';
import { track } from '../telemetry/productTelemetry.ts';

const DEMO_PARTS = ['bare', 'symbol', 'single', 'later'];
const TIMEOUT_MS = 10_000;

const isSignedIn = (): boolean => Boolean(authService.userIsAuthenticated());

export const sendExpansionBeacon = async (
  chars: unknown,
  { demo = false, demoPart }: { demo?: boolean; demoPart?: string | null } = {},
): Promise<void> => {
  if (!isSignedIn()) return;
  const body = {
    resources_success: true,
    ...(typeof chars === 'number' && Number.isFinite(chars) && chars > 0 && { chars_saved: chars }),
    ...(demo === true && { demo: true }),
    ...(demo === true && DEMO_PARTS.includes(demoPart ?? '') && { demoPart }),
  };
  try {
    await apiClient.post('/secured/statistics/increment', body, { timeout: TIMEOUT_MS, background: true });
  } catch (error) {
    const { response, code, message } = asFailure(error);
    track('stats_beacon_failed', { status: response?.status ?? null, code: code ?? null });
    console.error('[resourceSyncService] recordExpansionSuccess error:', message);
  }
};

export interface TutorialOutcome {
  outcome: 'finished' | 'skipped';
  step?: string | null;
  stepNumber?: number | null;
}

export const recordTutorialOutcome = async ({
  outcome,
  step,
  stepNumber,
}: TutorialOutcome): Promise<void> => {
  if (!isSignedIn()) return;
  const isStepNumber = Number.isInteger(stepNumber) && Number(stepNumber) >= 1 && Number(stepNumber) <= 99;
  const body = { outcome, ...(step && { step }), ...(isStepNumber && { stepNumber }) };
  const options = { timeout: TIMEOUT_MS, background: true, bookkeeping: true };
  await apiClient.post('/secured/tutorial-outcome', body, options).catch(() => undefined);
};
