/** What the program does when its helper is missing, refuses, hangs or ends: it goes on without, and tries again. */
import { existsSync } from 'node:fs';
import type { HelperHealth } from '#shared/records.ts';
import { pushToTalkChordLabel } from '#shared/speech/pushToTalkChordLabel.ts';
import { timerBag } from '#shared/timerBag.ts';
import { helperHealthFor, hookErrorCode, sameHelperHealth } from './helperHealth.ts';
import type { HelperReports } from './helperReports.ts';
import {
  type HelperSupervisorState,
  hasExited,
  isReady,
  type RecoveryReason,
  type RunningHelper,
} from './helperState.ts';
import { decideRespawn, HELPER_RESPAWN_MAX_ATTEMPTS } from './respawn.ts';

const READY_WITHIN_MS = 5000;
/** The next three are for Windows, which goes on trying for as long as the program runs. */
const END_UNREADY_AFTER_MS = 20_000;
const KILL = { attempts: 3, everyMs: 5000 };
const LOOK_FOR_FILE_MS = 5000;
const TRY_AFTER_GIVING_UP_MS = 300_000;
const SPAWN_AGAIN_MS = 2000;

export type Say = (level: 'info' | 'warn' | 'error', text: string, value?: unknown) => void;

interface Parts {
  platform: NodeJS.Platform;
  state: HelperSupervisorState;
  reports: HelperReports;
  say: Say;
  path(): string;
  start(): void;
  isQuitting(): boolean;
  showHealth(health: HelperHealth): void;
  /** Nobody tells of keys now. */
  gone(exited: boolean): void;
}

export const createHelperRecovery = (parts: Parts) => {
  const { platform, state, reports, say, start, isQuitting } = parts;
  const onWindows = platform === 'win32';
  const label = pushToTalkChordLabel(platform);
  const timers = timerBag();

  const currentHelperHealth = () => helperHealthFor({ ...state, platform, ready: isReady(state) });
  const pushHelperHealth = () => {
    const health = currentHelperHealth();
    if (sameHelperHealth(state.lastHealth, health)) return;
    state.lastHealth = health;
    parts.showHealth(health);
  };
  const noteHelperRecovery = (reason: RecoveryReason) => {
    state.recovering = true;
    if (state.recoveryReason) return;
    state.recoveryReason = reason;
    state.recoveryStartedAt = Date.now();
  };
  const isStuck = () => {
    state.gaveUp = true;
    noteHelperRecovery('unkillable');
    pushHelperHealth();
  };

  const clearHelperRespawn = () => {
    timers.stop('respawn');
    state.respawnScheduled = false;
  };
  const scheduleStart = (delayMs: number, run = start) => {
    clearHelperRespawn();
    if (isQuitting()) return;
    state.respawnScheduled = true;
    timers.after('respawn', delayMs, () => {
      state.respawnScheduled = false;
      if (!state.current && !isQuitting()) run();
    });
  };
  const scheduleHelperRespawn = (delayMs: number) =>
    scheduleStart(delayMs, () => {
      if (state.binaryMissing) {
        if (!existsSync(parts.path())) return scheduleHelperRespawn(LOOK_FOR_FILE_MS);
        state.attempts = 0;
        state.gaveUp = false;
      }
      start();
    });

  const onHelperGone = (uptimeMs: number | null) => {
    state.readyAt = 0;
    if (isQuitting()) return;
    noteHelperRecovery(uptimeMs === null ? 'start_failed' : 'exited');
    const next = decideRespawn({ attempts: state.attempts, uptimeMs, quitting: false });
    state.attempts = Math.min(next.nextAttempts, HELPER_RESPAWN_MAX_ATTEMPTS + 1);
    state.gaveUp = !next.respawn;
    pushHelperHealth();
    scheduleHelperRespawn(next.respawn ? next.delayMs : TRY_AFTER_GIVING_UP_MS);
  };

  const respawnAfterExit = (uptimeMs: number | null) => {
    state.readyAt = 0;
    if (state.helperNeedsPermission || state.respawnScheduled) return;
    const next = decideRespawn({ attempts: state.attempts, uptimeMs, quitting: isQuitting() });
    state.attempts = next.nextAttempts;
    if (next.gaveUp) {
      say(
        'error',
        `Helper could not start after ${HELPER_RESPAWN_MAX_ATTEMPTS} attempts — giving up for this session`,
      );
    }
    if (!isQuitting()) noteHelperRecovery(uptimeMs === null ? 'start_failed' : 'exited');
    if (next.respawn) scheduleStart(next.delayMs);
  };

  /** After a start that failed outright. */
  const spawnAgain = () => {
    if (onWindows) return onHelperGone(null);
    state.readyAt = 0;
    if (state.respawnScheduled || state.helperNeedsPermission) return;
    noteHelperRecovery('start_failed');
    scheduleStart(SPAWN_AGAIN_MS);
  };

  const isWaitedFor = (helper: RunningHelper) =>
    !helper.replied && state.current === helper && !helper.process.killed;

  const endUnreadyHelper = (helper: RunningHelper, attempt: number) => {
    if (!isWaitedFor(helper) || hasExited(helper)) return;
    say(
      'warn',
      `Helper still not ready after ${END_UNREADY_AFTER_MS} ms — ending it so recovery can continue (attempt ${attempt})`,
    );
    if (helper.process.kill()) return;
    if (attempt < KILL.attempts) {
      timers.after('ready', KILL.everyMs, () => endUnreadyHelper(helper, attempt + 1));
      return;
    }
    say(
      'error',
      'Could not end the unready helper — leaving it alone so two helpers never run; DU Ruvavo stays blocked until it exits or the app restarts',
    );
    isStuck();
  };

  return {
    currentHelperHealth,
    pushHelperHealth,
    clearHelperRespawn,

    missing(path: string) {
      say('error', `Helper not found at ${path} - PTT will not work!`);
      reports.missing(path);
      parts.gone(false);
      state.binaryMissing = true;
      noteHelperRecovery('binary_missing');
      pushHelperHealth();
      if (onWindows) scheduleHelperRespawn(LOOK_FOR_FILE_MS);
    },

    awaitReply(helper: RunningHelper) {
      timers.after('reply', READY_WITHIN_MS, () => {
        if (!isWaitedFor(helper)) return;
        say('warn', 'Helper did not send "ready" within 5 seconds (hook may have failed; check stderr)');
        reports.noReply();
        if (!onWindows) return;
        state.recovering = true;
        pushHelperHealth();
      });
      if (onWindows) timers.after('ready', END_UNREADY_AFTER_MS, () => endUnreadyHelper(helper, 1));
    },
    replied(helper: RunningHelper) {
      helper.replied = true;
      timers.stop('reply');
      timers.stop('ready');
    },

    hookRefused(error: unknown) {
      state.hookRefusedCode = hookErrorCode(error);
      state.hookErrorForTelemetry = state.hookRefusedCode;
      noteHelperRecovery('hook_refused');
      pushHelperHealth();
      const code = error ?? 'unknown';
      say('error', `Keyboard hook failed to install (${label} won't work) - error code: ${code}`);
      reports.hookRefused(code);
    },
    timerFailed(error: unknown) {
      const code = error ?? 'unknown';
      say('error', `Timer failed to create (helper will exit; ${label} won't work) - error code: ${code}`);
      reports.timerFailed(code);
    },

    exited(helper: RunningHelper, code: number | null, signal: NodeJS.Signals | null) {
      // A helper that was replaced has nothing to say any more.
      if (helper.closed || (state.current !== helper && (onWindows || state.current))) return;
      helper.closed = true;
      timers.stop('reply');
      timers.stop('ready');
      const exit = {
        code,
        exitCodeHex: code === null ? 'null' : `0x${(code >>> 0).toString(16).toUpperCase()}`,
        signal,
        killedByApp: helper.process.killed,
        uptimeMs: state.readyAt ? Date.now() - state.readyAt : null,
        at: Date.now(),
      };
      say('warn', 'Helper exited', { code, exitCodeHex: exit.exitCodeHex, signal });
      state.lastExit = exit;
      if (exit.exitCodeHex === '0xC0000135') {
        say('error', 'Helper failed to start due to missing DLL (0xC0000135)');
      }
      reports.exited(exit, { path: parts.path(), quitting: isQuitting() });
      state.current = null;
      parts.gone(true);
      if (onWindows) onHelperGone(exit.uptimeMs);
      else respawnAfterExit(exit.uptimeMs);
    },

    failedToSpawn(helper: RunningHelper, error: Error & { code?: string }) {
      if (helper.closed || state.current !== helper) return;
      if (helper.process.pid !== undefined && !hasExited(helper)) {
        say('warn', 'kill() of the helper failed — the process is still alive', error.code ?? error.message);
        return;
      }
      helper.closed = true;
      timers.stop('reply');
      timers.stop('ready');
      say('error', 'Helper failed to start (spawn error event)', error);
      reports.spawnFailed(error);
      state.current = null;
      parts.gone(true);
      spawnAgain();
    },
    spawnThrew(error: unknown) {
      reports.spawnThrew(error);
      state.current = null;
      parts.gone(false);
      spawnAgain();
    },

    /** The helper tells of keys again. */
    recovered() {
      if (state.recovering) reports.recovered();
      Object.assign(state, {
        recoveryReason: null,
        recoveryStartedAt: null,
        hookErrorForTelemetry: null,
        hookRefusedCode: null,
        gaveUp: false,
        binaryMissing: false,
        recovering: false,
      } satisfies Partial<HelperSupervisorState>);
      if (onWindows) clearHelperRespawn();
      pushHelperHealth();
    },

    /** One that can't be ended stays the helper, so that two never run. */
    terminateNativeHelper(helper: RunningHelper, reason: string) {
      if (state.current !== helper || hasExited(helper)) return;
      if (helper.process.kill('SIGTERM') || helper.process.kill('SIGKILL')) return;
      say(
        'error',
        `Windows refused to end the helper (${reason}) — it stays the helper so two never run; DU Ruvavo is blocked until it exits or the app restarts`,
      );
      state.readyAt = 0;
      isStuck();
    },
  };
};
