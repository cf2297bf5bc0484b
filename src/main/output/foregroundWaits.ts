import { pause } from '#shared/pause.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '../ports/foregroundWindow.ts';

const POLL_MS = 15;

export interface ForegroundLeaveResult {
  /** False: one of the program's windows still was in front at the end; null: cannot be told. */
  left: boolean | null;
  ms: number;
}

/** Waits until none of the program's windows is in front any more. Only Windows can tell; others answer at once. */
export const waitForForegroundToLeaveUs = async (
  windows: ForegroundWindow,
  delayMs: number,
  limitMs: number,
  { platform = process.platform, now = () => performance.now() } = {},
): Promise<ForegroundLeaveResult> => {
  const started = now();
  const answer = (left: boolean | null) => ({ left, ms: Math.round(now() - started) });

  if (delayMs > 0) await pause(delayMs);
  if (platform !== 'win32') return answer(null);
  for (;;) {
    const ours = windows.foregroundIsOurProcess();
    if (ours !== true) return answer(ours === null ? null : true);
    if (now() - started >= limitMs) return answer(false);
    await pause(POLL_MS);
  }
};

/** Questions about one captured window, for checking where a paste will land. */
export interface PasteFocusProbes {
  fgIsTarget(): boolean | null;
  fgIsOurs(): boolean | null;
  focusReady(): boolean | null;
  restore(): void;
}

export const windowsPasteFocusProbes = (
  windows: ForegroundWindow,
  target: ForegroundWindowRef | null,
): PasteFocusProbes => ({
  fgIsTarget: () => windows.foregroundIsWindow(target),
  fgIsOurs: () => windows.foregroundIsOurProcess(),
  focusReady: () => windows.foregroundHasKeyboardFocus(),
  restore: () => windows.restoreForegroundWindow(target),
});
