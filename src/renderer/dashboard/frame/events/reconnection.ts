/** What follows a lost event stream. */

const BASE_MS = 2000;
const LONGEST_MS = 8000;
const GROWTH = 1.5;
/** After a service has said that it goes down. Everybody has heard it at the same moment. */
const AFTER_SHUTDOWN_MS = 3000;
const SPREAD_MS = 10_000;
const MAX_RECONNECTIONS = 10;

/** Spread out, so that not everybody comes back at the same moment. */
const retryDelay = (attempt: number, random: number): number =>
  Math.min(BASE_MS * GROWTH ** attempt, LONGEST_MS) * (0.75 + 0.5 * random);

export type Reconnection =
  { next: 'retry'; afterMs: number; counts: boolean } | { next: 'renew' } | { next: 'reload' };

interface Loss {
  /** The status of the refusal; none when the connection broke. */
  status?: number;
  /** Reconnections since the stream was last open. */
  attempts: number;
  /** The service had said that it goes down. */
  shuttingDown: boolean;
  /** The user is in a dialog or a form, which a reload would empty. */
  userIsBusy: boolean;
  random: number;
}

export const afterLoss = ({ status, attempts, shuttingDown, userIsBusy, random }: Loss): Reconnection => {
  if (shuttingDown) return { next: 'retry', afterMs: AFTER_SHUTDOWN_MS + SPREAD_MS * random, counts: false };
  if (status === 401) return { next: 'renew' };
  if (attempts < MAX_RECONNECTIONS) {
    return { next: 'retry', afterMs: retryDelay(attempts, random), counts: true };
  }
  return userIsBusy ? { next: 'retry', afterMs: LONGEST_MS, counts: false } : { next: 'reload' };
};
