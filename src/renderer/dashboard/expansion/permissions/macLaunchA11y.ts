/**
 * Settles macOS's Accessibility permission when the dashboard starts: with it expansion comes on, without it the user
 * hears why, and the gate waits for it.
 */

import { pause } from '#shared/pause.ts';
import type { Id, MacHookStatus } from '#shared/records.ts';

const A11Y_REREAD_AFTER_MS = 1200;
const A11Y_RESUME_HOOK_CHECK_MS = 4000;

type Phase = 'launch' | 'recheck' | 'poll';
export type GateResult = 'stale' | 'unknown' | 'modal' | 'started' | 'granted' | 'denied';

interface A11yWait {
  kind: 'denied' | 'unknown';
  owner: Id;
  generation: number;
  since: number;
}

export interface MacLaunchNeeds {
  /** Rejects when the main process does not answer. */
  readTrust(): Promise<unknown>;
  readHook(): Promise<MacHookStatus | undefined>;
  userId(): Id | null | undefined;
  /** The user wants expansion on. */
  wantsOn(): boolean;
  watching(): boolean;
  start(): void;
  a11yModalOpen(): boolean;
  /** Answers whether the dialog was shown. */
  explain(): boolean;
  laterExplanationAllowed?(): boolean;
  /** For this session the user has chosen to do without. */
  declined(): boolean;
  resolveGate(): void;
  claimDenial(): boolean;
  rearmDenial(): void;
  claimUnreadable(): boolean;
  track(event: string, properties: Record<string, unknown>): void;
}

export const createMacLaunchA11y = (needs: MacLaunchNeeds) => {
  const { userId, wantsOn, watching, track } = needs;
  let generation = 0;
  let disposed = false;
  let firstCheckDone = false;
  let waiting: A11yWait | null = null;
  let inFlight: { owner: Id; generation: number; result: Promise<GateResult> } | null = null;

  /** An open dialog settles it when the user leaves it. */
  const resolveSoftly = () => {
    if (!needs.a11yModalOpen()) needs.resolveGate();
  };
  const waitFor = (kind: A11yWait['kind'], owner: Id) => {
    waiting = { kind, owner, generation, since: Date.now() };
  };
  const isStale = (owner: Id, begunIn: number) => disposed || generation !== begunIn || userId() !== owner;

  const read = async () => {
    try {
      const value = await needs.readTrust();
      return typeof value === 'boolean' ? { value } : { cause: 'no_answer' };
    } catch {
      return { cause: 'ipc_error' };
    }
  };
  const readHook = async () => (await needs.readHook().catch(() => undefined)) ?? null;

  const checkHookLater = async (owner: Id, begunIn: number) => {
    await pause(A11Y_RESUME_HOOK_CHECK_MS);
    if (isStale(owner, begunIn)) return;
    const hook = await readHook();
    track('accessibility_resume_hook', {
      reachable: hook !== null,
      trusted: hook?.trusted ?? null,
      native_hook_started: hook && hook.nativeHookStarted === true,
      start_deferred: hook && hook.startDeferred === true,
      restart_required: hook && hook.restartRequired === true,
      watching: watching(),
    });
  };

  const onGranted = (owner: Id, previous: A11yWait | null, ended: object): GateResult => {
    needs.rearmDenial();
    resolveSoftly();
    const declined = needs.declined();
    const started = wantsOn() && !declined && !watching() && userId() === owner;
    if (started) needs.start();
    if (previous) {
      track('accessibility_wait_resolved', { ...ended, result: 'granted', started, declined });
      if (started) void checkHookLater(owner, generation);
    }
    return started ? 'started' : 'granted';
  };

  const reportDenial = async (previous: A11yWait | null, phase: Phase) => {
    const properties = { after_unknown: previous?.kind === 'unknown', intent_on: wantsOn(), phase };
    const hook = await readHook();
    const because = hook?.relaunchedBecause ?? null;
    track('accessibility_denied', { source: 'auto_enable', relaunched_because: because, ...properties });
  };

  const onDenied = (owner: Id, previous: A11yWait | null, ended: object, phase: Phase): GateResult => {
    if (needs.claimDenial()) void reportDenial(previous, phase);
    const mayExplain = phase === 'launch' || (needs.laterExplanationAllowed?.() ?? true);
    const explained = !needs.declined() && mayExplain && needs.explain();
    if (!explained) {
      resolveSoftly();
      if (wantsOn()) waitFor('denied', owner);
    }
    if (previous) track('accessibility_wait_resolved', { ...ended, result: 'denied', explained });
    return 'denied';
  };

  const decide = (granted: boolean, phase: Phase, owner: Id): GateResult => {
    if (granted && needs.a11yModalOpen()) {
      needs.rearmDenial();
      return 'modal';
    }
    const previous = waiting;
    waiting = null;
    const ended = {
      waited_for: previous?.kind,
      intent_on: wantsOn(),
      waited_ms: previous ? Math.max(0, Date.now() - previous.since) : 0,
    };
    return granted ? onGranted(owner, previous, ended) : onDenied(owner, previous, ended, phase);
  };

  const runCheck = async (owner: Id, begunIn: number): Promise<GateResult> => {
    const phase = firstCheckDone ? 'recheck' : 'launch';
    const stale = () => {
      if (!isStale(owner, begunIn)) return false;
      if (!disposed && userId() === owner) resolveSoftly();
      return true;
    };
    let reading = await read();
    if (stale()) return 'stale';
    if (reading.value === undefined) {
      await pause(A11Y_REREAD_AFTER_MS);
      if (stale()) return 'stale';
      reading = await read();
      if (stale()) return 'stale';
    }
    firstCheckDone = true;
    if (reading.value !== undefined) return decide(reading.value, phase, owner);
    waitFor('unknown', owner);
    if (needs.claimUnreadable()) {
      const { cause } = reading;
      track('accessibility_unreadable', { source: 'auto_enable', cause, intent_on: wantsOn() });
    }
    resolveSoftly();
    return 'unknown';
  };

  return {
    async check(): Promise<GateResult> {
      const owner = userId();
      if (disposed || !owner) return 'stale';
      if (inFlight?.owner === owner && inFlight.generation === generation) return inFlight.result;
      const mine = { owner, generation, result: runCheck(owner, generation) };
      inFlight = mine;
      try {
        return await mine.result;
      } finally {
        if (inFlight === mine) inFlight = null;
      }
    },
    /** Takes each reading of the header's own poll. */
    pollRead(granted: unknown): GateResult | null {
      if (disposed || !waiting || typeof granted !== 'boolean' || inFlight) return null;
      const { kind, owner } = waiting;
      if (isStale(owner, waiting.generation)) {
        waiting = null;
        return null;
      }
      if ((kind === 'denied' && !granted) || needs.a11yModalOpen()) return null;
      return decide(granted, 'poll', owner);
    },
    /** Expansion was switched off because the permission is missing. */
    technicalStop(): void {
      const owner = userId();
      if (!disposed && owner) waitFor('denied', owner);
    },
    modalClosed(): void {
      waiting = null;
    },
    /** The user works the switch: what has begun before no longer counts. */
    cancel(): void {
      generation += 1;
      waiting = null;
    },
    dispose(): void {
      disposed = true;
      generation += 1;
      waiting = null;
    },
    state: () => ({ waiting: waiting && { ...waiting }, generation, disposed, checking: inFlight !== null }),
  };
};
