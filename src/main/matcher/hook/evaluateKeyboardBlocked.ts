/** A hook that never heard a key although the system saw enough typing is blocked, by a security product mostly. */
export const MIN_OS_ACTIVITY_REPORTS = 6;
export const MIN_OS_ACTIVITY_SPAN_MS = 4000;
const GRACE_MS = 20_000;

export interface KeyboardBlockedInput {
  hookSessionStartedAt: number;
  sessionKeydowns: number;
  osCrossCheckEnabled: boolean;
  lastOsKeyboardActivityAt: number;
  sessionOsActivityReports: number;
  firstSessionOsActivityAt: number;
  now: number;
}

export type KeyboardBlocked = { blocked: false } | { blocked: true; signal: 'raw_input_conclusive' };

export const evaluateKeyboardBlocked = (input: KeyboardBlockedInput): KeyboardBlocked => {
  const {
    hookSessionStartedAt: startedAt,
    lastOsKeyboardActivityAt: last,
    firstSessionOsActivityAt: first,
  } = input;
  const blocked =
    startedAt > 0 &&
    input.sessionKeydowns === 0 &&
    input.osCrossCheckEnabled &&
    last > startedAt &&
    input.now - startedAt > GRACE_MS &&
    input.sessionOsActivityReports >= MIN_OS_ACTIVITY_REPORTS &&
    first > startedAt &&
    last - first >= MIN_OS_ACTIVITY_SPAN_MS;
  return blocked ? { blocked, signal: 'raw_input_conclusive' } : { blocked: false };
};
