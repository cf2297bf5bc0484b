/** When a helper that has ended is started again. */

const HELPER_RESPAWN_BASE_MS = 2000;
const HELPER_RESPAWN_MAX_MS = 60_000;
export const HELPER_RESPAWN_MAX_ATTEMPTS = 6;
/** A helper that was ready for so long was no failed start. */
const HELPER_HEALTHY_UPTIME_MS = 30_000;

interface Ended {
  /** Failed starts in a row so far. */
  attempts: number;
  /** Null when it never became ready. */
  uptimeMs: number | null;
  quitting: boolean;
}

export const decideRespawn = ({ attempts, uptimeMs, quitting }: Ended) => {
  if (quitting) return { respawn: false, delayMs: 0, nextAttempts: attempts, gaveUp: false };
  const failed = uptimeMs !== null && uptimeMs >= HELPER_HEALTHY_UPTIME_MS ? 0 : Math.max(0, attempts);
  const nextAttempts = failed + 1;
  if (failed >= HELPER_RESPAWN_MAX_ATTEMPTS) {
    return { respawn: false, delayMs: 0, nextAttempts, gaveUp: failed === HELPER_RESPAWN_MAX_ATTEMPTS };
  }
  const delayMs = Math.min(HELPER_RESPAWN_BASE_MS * 2 ** failed, HELPER_RESPAWN_MAX_MS);
  return { respawn: true, delayMs, nextAttempts, gaveUp: false };
};
