/**
 * macOS gives keys only to a program that it trusts, and a keyboard hook that was made before that stays deaf. So
 * the hook is made once the permission is there, and where that comes too late the whole program has to restart.
 */
import { logger } from '#main/log.ts';
import type { MacHookStatus } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';

const log = logger('inlineMatcher');

const LOOK_AGAIN_MS = 1000;
const RETRY_DELAYS_MS = [1000, 3000, 10_000];

/** The pause before the next start after so many failures; null when another is no use. */
export const macHookRetryDelay = (failures: number): number | null =>
  Number.isFinite(failures) && failures >= 1
    ? (RETRY_DELAYS_MS[Math.floor(failures) - 1] ?? null)
    : RETRY_DELAYS_MS[0]!;

type Deferral = 'trust_unknown' | 'no_trust' | 'retry' | null;

export type HookStatus = Omit<MacHookStatus, 'relaunchedBecause' | 'relaunchedVia'>;

interface Needs {
  platform: NodeJS.Platform;
  /** Null when macOS doesn't say whether it trusts the program. */
  readTrust(): boolean | null;
  isTapRunning(): boolean;
  isEnabled(): boolean;
  isStarted(): boolean;
  start(): void;
  uptimeSec(): number;
  report(event: string, properties: Record<string, unknown>): void;
  onRestartRequired(reason: string): void;
}

export const createMacHookGate = (needs: Needs) => {
  const { platform, isTapRunning, report } = needs;
  const onMac = platform === 'darwin';
  const timers = timerBag();
  let lastTrust: boolean | null = null;
  let deferral: Deferral = null;
  let deferred = false;
  let restartReason: string | null = null;
  let followsGrant = false;
  let failures = 0;
  let saidSo = false;

  const readTrust = () => {
    try {
      return needs.readTrust();
    } catch {
      return null;
    }
  };

  const requireRestart = (reason: string) => {
    if (restartReason) return;
    restartReason = reason;
    timers.stopAll();
    deferred = false;
    deferral = null;
    followsGrant = false;
    log.error(
      `macOS: the keyboard hook cannot be restored in this process (${reason}) — a restart is required`,
    );
    report('mac_hook_restart_required', { reason, os: 'darwin' });
    try {
      needs.onRestartRequired(reason);
    } catch (error) {
      log.warn('restart-required callback failed:', error);
    }
  };

  const defer = (delay: number) => {
    if (!restartReason && !timers.has('start')) timers.after('start', delay, startLater);
  };

  const startLater = () => {
    if (!deferred || restartReason || isTapRunning()) return;
    const trusted = needs.isEnabled() ? readTrust() : null;
    if (trusted !== true) {
      if (trusted === false && deferral === 'trust_unknown') deferral = 'no_trust';
      defer(LOOK_AGAIN_MS);
      return;
    }
    log.info('Accessibility available — creating the native hook now');
    followsGrant = deferral === 'no_trust';
    deferred = false;
    needs.start();
    if (needs.isStarted() || restartReason || timers.has('start')) return;
    deferred = true;
    defer(LOOK_AGAIN_MS);
  };

  return {
    /** No prompt is shown, and without the permission the start follows by itself once it is there. */
    mayCreateHook(): boolean {
      if (!onMac || isTapRunning()) return true;
      if (restartReason) {
        log.warn('start: macOS hook needs an app restart — not creating a tap');
        return false;
      }
      const trusted = readTrust();
      if (trusted === true) {
        deferred = false;
        timers.stop('start');
        return true;
      }
      lastTrust = trusted;
      deferred = true;
      deferral = trusted === false || deferral === 'no_trust' ? 'no_trust' : 'trust_unknown';
      if (!saidSo) {
        log.info('start DEFERRED (no tap, no prompt) — Accessibility is not granted yet; watching for it');
      }
      saidSo = true;
      defer(LOOK_AGAIN_MS);
      return false;
    },

    created(): void {
      if (!onMac) return;
      failures = 0;
      deferred = false;
      deferral = null;
      followsGrant = false;
      timers.stop('start');
      lastTrust = readTrust();
      if (lastTrust === false) {
        log.warn(
          'native hook created without readable Accessibility trust — watching whether it delivers events',
        );
      }
    },

    failed(): void {
      if (!onMac) return;
      const afterGrant = followsGrant;
      followsGrant = false;
      failures += 1;
      const delay = macHookRetryDelay(failures);
      if (afterGrant) requireRestart('tap_create_failed_after_grant');
      else if (delay === null) requireRestart('native_start_failed');
      else {
        deferred = true;
        deferral = 'retry';
        timers.stop('start');
        defer(delay);
      }
    },

    /** Compares the permission with what it was, and acts on the difference. */
    ensureTrusted(): void {
      const trusted = onMac ? readTrust() : null;
      if (trusted === null) return;
      const before = lastTrust;
      lastTrust = trusted;
      if (!isTapRunning()) {
        // One that waits for its next try has failed with the permission: sooner is no better.
        if (!trusted || !deferred || deferral === 'retry' || restartReason) return;
        timers.stop('start');
        defer(0);
      } else if (trusted && before === false) {
        requireRestart('accessibility_regranted');
      } else if (!trusted && before !== false) {
        // Stopping a live tap now would freeze the Mac.
        log.warn('Accessibility REVOKED mid-session — leaving the hook alone');
        report('mac_accessibility_revoked', { os: 'darwin', matcherUptimeSec: needs.uptimeSec() });
      }
    },

    /** Starting the hook is no use now, or follows by itself. */
    isHolding: () => onMac && !isTapRunning() && (deferred || restartReason !== null),
    cancel: () => timers.stopAll(),
    status: (): HookStatus => ({
      restartRequired: restartReason !== null,
      reason: restartReason,
      trusted: lastTrust,
      nativeHookStarted: isTapRunning(),
      startDeferred: deferred,
    }),
  };
};

export type MacHookGate = ReturnType<typeof createMacHookGate>;
