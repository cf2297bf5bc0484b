import { hasDisplay, hasWaylandDisplay, isXWayland, sessionType } from '#main/displayServer.ts';
import { logger } from '#main/log.ts';
import { runSteps } from '#main/runSteps.ts';
import type { TriggerIndex } from '#main/triggers/triggerIndex.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { MatcherDeps } from '../matcherDeps.ts';
import type { MatcherState } from '../matcherState.ts';
import { uptimeSec } from './diagnostics.ts';
import { evaluateKeyboardBlocked } from './evaluateKeyboardBlocked.ts';
import type { Lifecycle } from './lifecycle.ts';
import type { MacHookGate } from './macHookGate.ts';
import { createMacProbes } from './macProbes.ts';

const log = logger('inlineMatcher');

const TICK_MS = 3000;
const RECOVERY_COOLDOWN_MS = 60_000;
const SILENCE_MS = 180_000;
const USER_ACTIVE_BELOW_SEC = 60;
const NO_EVENTS_AFTER_MS = 10_000;
const OS_SAW_KEY_WITHIN_MS = 5000;
const HOOK_SILENT_FOR_MS = 7000;
const CLICK_WITHIN_MS = 30_000;
const NO_KEY_FOR_MS = 300_000;
/** Recoveries that follow each other more closely are one story; one report tells it. */
const REPORT_GAP_MS = 3_600_000;

export interface Watchdog {
  /** One timer, however often this is asked. */
  arm(): void;
  tick(): void;
  /** Restarts the hook; refused while a snippet is pasted, or when a key came since the given time. */
  forceReinitialize(reason: string, ifNoKeySince?: number): void;
  simulateDeafHook(): void;
}

interface WatchdogParts {
  deps: MatcherDeps;
  state: MatcherState;
  index: TriggerIndex;
  lifecycle: Lifecycle;
  rebuildIndex(): void;
  x11ProbeHits(): number;
  onKeyboardBlocked(): void;
  macHook: Pick<MacHookGate, 'isHolding' | 'ensureTrusted'>;
  onMacSecureInput(app: string | null): void;
}

type Suspicion = { signal: 'os_idle' | 'timing'; suspectedReason: string };

const seconds = (ms: number) => Math.round(ms / 1000);

/** A keyboard hook can go deaf without an error. This looks after it, and starts a matcher that should run. */
export const createWatchdog = (parts: WatchdogParts): Watchdog => {
  const { deps, state, index, lifecycle, rebuildIndex, x11ProbeHits, onKeyboardBlocked, macHook } = parts;
  const { platform, env, report } = deps;
  const macProbes = createMacProbes({
    ...parts,
    silenceMs: SILENCE_MS,
    onSecureInput: parts.onMacSecureInput,
  });
  const timers = timerBag();
  let forceCrossCheck = false;
  let lastRecoveryAt = 0;
  let lastReportAt = Number.NEGATIVE_INFINITY;
  let cycle = 0;
  let blockedNotified = false;
  let noEventsReported = false;

  const sinceKey = () => Date.now() - state.lastKeyAt;
  const sinceMouse = () => Date.now() - state.lastMouseAt;
  const cooledDown = () => Date.now() - lastRecoveryAt > RECOVERY_COOLDOWN_MS;

  /** Answers whether this recovery is reported. */
  const reportCrash = (properties: Record<string, unknown>) => {
    cycle += 1;
    if (Date.now() - lastReportAt < REPORT_GAP_MS) return false;
    lastReportAt = Date.now();
    report('inline_matcher_crashed', {
      ...properties,
      os: platform,
      lastKeySecondsAgo: seconds(sinceKey()),
      matcherUptimeSec: uptimeSec(state),
      totalKeydowns: state.totalKeydowns,
      totalMousedowns: state.totalMousedowns,
      cycle,
    });
    return true;
  };
  const reportOutcome = (signal: string, recoveryMethod: string) =>
    report(state.started ? 'inline_matcher_recovered' : 'inline_matcher_recovery_failed', {
      recoveryMethod,
      signal,
      os: platform,
    });

  const restart = () => {
    if (platform === 'win32') lifecycle.shutdown();
    else lifecycle.stop();
    lifecycle.start({ silentTelemetry: true });
  };
  const considerHookFresh = () => {
    state.lastKeyAt = Date.now();
    state.lastMouseAt = Date.now();
  };

  const forceReinitialize: Watchdog['forceReinitialize'] = (reason, ifNoKeySince) => {
    if (!state.started || state.pasteInFlight || state.suppressionUntil > Date.now()) return;
    if (ifNoKeySince !== undefined && state.lastKeyAt >= ifNoKeySince) return;
    log.info(`forced re-init (${reason})`);
    const wasReminding = deps.offReminder?.isActive() ?? false;
    restart();
    if (wasReminding) deps.offReminder?.considerListening();
    considerHookFresh();
    state.suspectTicks = 0;
  };

  const repairIndex = () => {
    try {
      if (index.size > 0 || !deps.cache.hasAny()) return;
      log.warn('watchdog: trie empty while cache populated → rebuilding index');
      rebuildIndex();
    } catch (error) {
      log.warn('watchdog: rebuildIndex check failed:', error);
    }
  };

  const repairPasteState = () => {
    if (state.suppressionUntil && state.suppressionUntil < Date.now()) {
      log.warn('watchdog: suppressionUntil expired but uncleared → resetting');
      state.suppressionUntil = 0;
    }
    if (state.pasteInFlight && !state.suppressionUntil) {
      log.warn('watchdog: pasteInFlight stuck without suppressionUntil → resetting');
      state.pasteInFlight = false;
      state.queuedKeys = [];
    }
  };

  const reportNoEvents = () => {
    if (noEventsReported || platform !== 'linux') return;
    if (state.totalKeydowns + state.totalMousedowns > 0) return;
    if (Date.now() - state.firstStartedAt <= NO_EVENTS_AFTER_MS) return;
    noEventsReported = true;
    log.warn('watchdog: linux hook produced no events in 10s — X11/XWayland input capture likely failed');
    report('inline_matcher_no_events', {
      os: 'linux',
      uptimeSec: uptimeSec(state),
      indexSize: index.size,
      sessionType: sessionType(env),
      hasDisplay: hasDisplay(env),
      hasWaylandDisplay: hasWaylandDisplay(env),
      xwayland: isXWayland(env),
      waylandEvdevMode: state.waylandEvdevMode,
      totalKeydowns: state.totalKeydowns,
      totalMousedowns: state.totalMousedowns,
      x11ProbeHits: x11ProbeHits(),
    });
    if (isXWayland(env)) {
      log.warn('Wayland+XWayland deaf — surfacing input setup via the dashboard card, not a modal.');
    }
  };

  /** The system saw a key that the hook did not. */
  const recoverByCrossCheck = (appFocused: boolean): boolean => {
    const sinceOs = Date.now() - state.lastOsActivityAt;
    const hookIsDeaf =
      state.osCrossCheckEnabled &&
      (forceCrossCheck || !appFocused) &&
      sinceOs < OS_SAW_KEY_WITHIN_MS &&
      state.lastKeyAt > 0 &&
      sinceKey() > HOOK_SILENT_FOR_MS &&
      cooledDown();
    if (!hookIsDeaf) return false;
    forceCrossCheck = false;
    log.warn(
      `watchdog: Raw Input cross-check — OS saw a key ${seconds(sinceOs)}s ago but our hook silent ${seconds(sinceKey())}s → hook dead, recovering now`,
    );
    const reported = reportCrash({
      suspectedReason: 'raw_input_os_saw_key_hook_did_not',
      signal: 'raw_input',
      lastOsActivitySecondsAgo: seconds(sinceOs),
      appFocused,
    });
    lastRecoveryAt = Date.now();
    forceReinitialize('raw_input_crosscheck');
    if (reported) reportOutcome('raw_input', platform === 'win32' ? 'full_restart' : 'soft_restart');
    return true;
  };

  const notifyWhenBlocked = () => {
    const { blocked } = evaluateKeyboardBlocked({
      hookSessionStartedAt: state.hookSessionStartedAt,
      sessionKeydowns: state.sessionKeydowns,
      osCrossCheckEnabled: state.osCrossCheckEnabled,
      lastOsKeyboardActivityAt: state.lastOsActivityAt,
      sessionOsActivityReports: state.sessionOsReports,
      firstSessionOsActivityAt: state.firstSessionOsReportAt,
      now: Date.now(),
    });
    if (!blocked || blockedNotified) return;
    blockedNotified = true;
    log.warn(
      `watchdog: keyboard hook BLOCKED from start (raw-input-conclusive) uptime=${uptimeSec(state)}s keys=0 mousedowns=${state.totalMousedowns} → notifying user (Hotkey mode)`,
    );
    report('keyboard_hook_blocked', {
      os: 'win32',
      signal: 'raw_input_conclusive',
      matcherUptimeSec: uptimeSec(state),
      totalMousedowns: state.totalMousedowns,
      indexSize: index.size,
    });
    onKeyboardBlocked();
  };

  const suspicion = (osIdleSec: number): Suspicion | null => {
    const lastInputAt = Math.max(state.lastKeyAt, state.lastMouseAt);
    const userIsActive = osIdleSec >= 0 && osIdleSec < USER_ACTIVE_BELOW_SEC;
    if (lastInputAt && Date.now() - lastInputAt > SILENCE_MS && userIsActive) {
      return { signal: 'os_idle', suspectedReason: 'total_silence_user_active' };
    }
    if (
      state.lastMouseAt &&
      sinceMouse() < CLICK_WITHIN_MS &&
      state.lastKeyAt &&
      sinceKey() > NO_KEY_FOR_MS
    ) {
      return { signal: 'timing', suspectedReason: 'slow_handler_disabled_hook' };
    }
    return null;
  };

  const recoverByTiming = (appFocused: boolean) => {
    const osIdleSec = deps.systemIdleSec();
    const suspected = appFocused ? null : suspicion(osIdleSec);
    if (!suspected) {
      state.suspectTicks = 0;
      return;
    }
    state.suspectTicks += 1;
    if (state.suspectTicks < 2) {
      log.warn(
        `watchdog: suspected dead hook (tick ${state.suspectTicks}/2; last key ${seconds(sinceKey())}s ago) — confirming before re-init`,
      );
      return;
    }
    state.suspectTicks = 0;
    if (!cooledDown()) {
      log.info('watchdog: dead-hook re-init suppressed (within recovery cooldown)');
      return;
    }
    log.warn(
      `watchdog: keyboard hook appears dead lastKey=${seconds(sinceKey())}s lastMouse=${seconds(sinceMouse())}s uptime=${uptimeSec(state)}s keys=${state.totalKeydowns} mousedowns=${state.totalMousedowns} → re-initialising`,
    );
    const lastMouseSecondsAgo = seconds(sinceMouse());
    const reported = reportCrash({ ...suspected, osIdleSec, lastMouseSecondsAgo, appFocused });
    restart();
    if (state.started) lastRecoveryAt = Date.now();
    else {
      log.error(
        'watchdog: recovery attempt did NOT restart the hook (started still false) — will retry next cycle',
      );
    }
    if (reported) reportOutcome(suspected.signal, 'full_restart');
    considerHookFresh();
  };

  const tick = () => {
    if (!state.config.enabled || !lifecycle.hasKeySource()) return;
    macHook.ensureTrusted();
    if (!state.started) {
      if (macHook.isHolding()) return;
      log.warn('watchdog: enabled but not started → calling start()');
      lifecycle.start();
      return;
    }
    repairIndex();
    repairPasteState();
    if (state.waylandEvdevMode) return;
    reportNoEvents();
    const appFocused = deps.ourWindowHasRealFocus();
    if (recoverByCrossCheck(appFocused)) return;
    if (platform === 'darwin') {
      runSteps(log, macProbes);
      return;
    }
    if (platform !== 'win32') return;
    notifyWhenBlocked();
    recoverByTiming(appFocused);
  };

  return {
    arm() {
      if (!timers.has('tick')) timers.every('tick', TICK_MS, tick);
    },
    tick,
    forceReinitialize,
    simulateDeafHook() {
      if (!state.started || !deps.loadHook().hook) return;
      lifecycle.detachKeys();
      state.osCrossCheckEnabled = true;
      state.lastOsActivityAt = Date.now();
      state.lastKeyAt = Date.now() - 999_000;
      lastRecoveryAt = 0;
      forceCrossCheck = true;
      log.warn('TEST: hook detached + cross-check condition forced → watchdog should recover within ~3s');
    },
  };
};
