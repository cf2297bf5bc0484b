/** Two small notes to the server that nobody waits for. */
import { apiClient } from '../apiClient.ts';
import { authService } from '../authService.ts';
import { asFailure, isUnreachable } from '../requestPolicy.ts';
import { track } from '../telemetry/productTelemetry.ts';

const DEMO_PARTS = ['bare', 'symbol', 'single', 'later'];
const TIMEOUT_MS = 10_000;

const isSignedIn = (): boolean => Boolean(authService.userIsAuthenticated());

/** Expansions of a time without a server, each by its body; the next one that arrives takes them along. */
const UNSENT_KEY = 'unsentExpansions';
const MOST_UNSENT = 500;

const unsent = (): { userId: string; bodies: object[] } => {
  const userId = String(authService.getUserId());
  try {
    const kept = JSON.parse(authService.getLocalStorageItem(UNSENT_KEY) ?? 'null');
    if (kept?.userId === userId && Array.isArray(kept.bodies)) return kept;
  } catch {
    // What was kept can't be read: nothing is left to be counted.
  }
  return { userId, bodies: [] };
};
const keepUnsent = (bodies: object[]) => {
  if (bodies.length === 0) authService.removeLocalStorageItem(UNSENT_KEY);
  else
    authService.setLocalStorageItem(
      UNSENT_KEY,
      JSON.stringify({ ...unsent(), bodies: bodies.slice(-MOST_UNSENT) }),
    );
};
const send = (body: object) =>
  apiClient.post('/secured/statistics/increment', body, { timeout: TIMEOUT_MS, background: true });

let sending = false;

/** To be called when the server is there again. */
export const sendUnsentExpansions = async (): Promise<void> => {
  if (sending || !isSignedIn()) return;
  sending = true;
  try {
    for (let [next, ...others] = unsent().bodies; next; [next, ...others] = unsent().bodies) {
      await send(next);
      keepUnsent(others);
    }
  } catch {
    // What could not be sent stays for the next time.
  } finally {
    sending = false;
  }
};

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
    await send(body);
    void sendUnsentExpansions();
  } catch (error) {
    const { response, code, message } = asFailure(error);
    if (isUnreachable(error)) keepUnsent([...unsent().bodies, body]);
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
