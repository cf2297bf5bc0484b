import type { MaintenanceWindow } from '#renderer/foundation/slices/maintenanceReducer.ts';

export type Phase = 'scheduled' | 'active' | 'recovered' | 'safety-clear';

const MINUTE_MS = 60_000;
/** Without news a maintenance window is over after three times its length. */
const SAFETY = 3;

/** A start that can't be read counts as passed; news of the server ends such a window. */
export const phaseOf = (
  window: MaintenanceWindow | null,
  backOnlineSince: number | null,
  now: number,
): Phase | null => {
  if (backOnlineSince !== null) return 'recovered';
  if (!window) return null;
  const start = Date.parse(window.scheduledStartAt);
  if (now >= start + window.etaMinutes * MINUTE_MS * SAFETY) return 'safety-clear';
  return now < start ? 'scheduled' : 'active';
};

/** The time that is left, as in "2:05". */
export const countdownTo = (startAt: string, now: number): string => {
  const seconds = Math.max(0, Math.ceil((Date.parse(startAt) - now) / 1000)) || 0;
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
};
