/** Whether the keys of a paste will reach the application in which the user typed. */

import { orNull } from '#main/ports/foregroundWindow.ts';
import { pause } from '#shared/pause.ts';

const TARGET_MS = 300;
const FORCED_MS = 200;
const FOCUS_MS = 250;
const VERIFY_MS = 1000;
const STABLE_MS = 60;
export const POLL_MS = 15;

/** Questions about one captured window, for checking where a paste will land. */
export interface PasteFocusProbes {
  fgIsTarget(): boolean | null;
  fgIsOurs(): boolean | null;
  focusReady(): boolean | null;
  restore(): void;
}

export interface Clock {
  now(): number;
  sleep(ms: number): Promise<unknown>;
}

export const realClock: Clock = {
  now: () => performance.now(),
  sleep: pause,
};

type PasteFocusState = 'ours' | 'other' | 'no-focus' | 'ready';

/** What cannot be told never blocks a paste. */
const readPasteFocusState = (probes: PasteFocusProbes): PasteFocusState => {
  if (orNull(probes.fgIsOurs) === true) return 'ours';
  if (orNull(probes.fgIsTarget) === false) return 'other';
  return orNull(probes.focusReady) === false ? 'no-focus' : 'ready';
};

export interface FocusHandbackResult {
  fgIsTarget: boolean | null;
  focusReady: boolean | null;
  /** The first, polite attempt was not enough. */
  retried: boolean;
  ms: number;
}

export interface HandbackProbes extends Clock {
  restore(): void;
  force(): boolean | null;
  fgIsTarget(): boolean | null;
  focusReady(): boolean | null;
}

/** Brings the target to the front and waits, for a moment at most, until it can take keys. */
export const settleFocusHandback = async (probes: HandbackProbes): Promise<FocusHandbackResult> => {
  const { now, sleep } = probes;
  const started = now();
  const until = async (probe: () => boolean | null, limitMs: number) => {
    const end = now() + limitMs;
    for (;;) {
      const answer = orNull(probe);
      if (answer !== false || now() >= end) return answer;
      await sleep(POLL_MS);
    }
  };

  probes.restore();
  let fgIsTarget = await until(probes.fgIsTarget, TARGET_MS);
  const retried = fgIsTarget === false;
  if (retried) fgIsTarget = orNull(probes.force) === true || (await until(probes.fgIsTarget, FORCED_MS));
  const focusReady = fgIsTarget === false ? false : await until(probes.focusReady, FOCUS_MS);
  return { fgIsTarget, focusReady, retried, ms: Math.round(now() - started) };
};

export type PasteFocusVerdict = { restored: boolean; ms: number } & (
  | { ok: true; reason: 'ready' | 'unverified' }
  | { ok: false; reason: 'ours' | 'other' }
);

interface VerifyOptions extends Partial<Clock> {
  /** Bring the target back first when something else is in front. */
  restore?: boolean;
  stableMs?: number;
  focusWaitMs?: number;
}

/** Waits until the target has been in front for a moment. */
export const verifySecondaryPasteFocus = async (
  probes: PasteFocusProbes,
  options: VerifyOptions = {},
): Promise<PasteFocusVerdict> => {
  const { restore = false, stableMs = STABLE_MS, focusWaitMs = FOCUS_MS } = options;
  const { now, sleep } = { ...realClock, ...options };
  const started = now();
  let state = readPasteFocusState(probes);
  const restored = restore && (state === 'ours' || state === 'other');
  if (restored) {
    orNull(() => {
      probes.restore();
      return null;
    });
    state = readPasteFocusState(probes);
  }

  let since = now();
  for (;;) {
    const lasted = now() - since;
    const rest = { restored, ms: Math.round(now() - started) };
    if (state === 'ready' && lasted >= stableMs) return { ok: true, reason: 'ready', ...rest };
    if (state === 'no-focus' && lasted >= focusWaitMs) return { ok: true, reason: 'unverified', ...rest };
    if (now() - started >= VERIFY_MS) {
      return state === 'ours' || state === 'other'
        ? { ok: false, reason: state, ...rest }
        : { ok: true, reason: 'unverified', ...rest };
    }
    await sleep(POLL_MS);
    const next = readPasteFocusState(probes);
    if (next !== state) since = now();
    state = next;
  }
};
