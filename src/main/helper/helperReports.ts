/** What the service learns of a helper that fails; each kind a few times a run at most. */
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { errorMessage } from '#shared/plainError.ts';
import type { MainErrorReport } from '#shared/records.ts';
import { pushToTalkChordLabel } from '#shared/speech/pushToTalkChordLabel.ts';
import type { HelperExitRecord, HelperSupervisorState } from './helperState.ts';

const HELPER_ERROR_REPORT_LIMIT = 3;
/** The add-on for text fields, installed beside the helper on Windows. */
const WINDOWS_SIBLING = 'tandrivel-uia.node';

export const shouldReportHelperExit = (sent: number): boolean => sent < HELPER_ERROR_REPORT_LIMIT;

const withoutHome = (text: string) => text.replaceAll(homedir(), '~');

export interface HelperReportNeeds {
  platform: NodeJS.Platform;
  report(event: string, properties: Record<string, unknown>): void;
  reportError(report: MainErrorReport): void;
}

export const helperReports = (needs: HelperReportNeeds, state: HelperSupervisorState) => {
  const { platform } = needs;
  const label = pushToTalkChordLabel(platform);
  const sent = { recovered: 0, hookRefused: 0, exits: 0, abnormalExits: 0, loadFailures: 0 };
  const errors = new Map<string, number>();

  const track = (event: string, properties: Record<string, unknown>) =>
    needs.report(event, { platform, ...properties });

  const error = (source: string, text: unknown, metadata: Record<string, unknown> = {}) => {
    // On Windows, where the helper is always started again, errors of all sources count together.
    const kind = platform === 'win32' ? '' : source;
    const before = errors.get(kind) ?? 0;
    errors.set(kind, before + 1);
    if (!shouldReportHelperExit(before)) return;
    needs.reportError({
      from: source,
      error: typeof text === 'string' ? new Error(text) : text,
      metadata: { platform, ...metadata },
    });
  };

  const loadFailed = (properties: Record<string, unknown>) => {
    if (!shouldReportHelperExit(sent.loadFailures)) return;
    sent.loadFailures += 1;
    track('native_helper_load_failed', properties);
  };

  return {
    missing(path: string) {
      const { lastExit } = state;
      const folder = dirname(path);
      loadFailed({
        reason: 'binary_missing',
        helper_path: withoutHome(path),
        helper_was_ready_this_session: state.helperEverReady,
        last_exit_code: lastExit?.code ?? null,
        last_exit_hex: lastExit?.exitCodeHex ?? null,
        last_exit_signal: lastExit?.signal ?? null,
        last_exit_killed_by_app: lastExit?.killedByApp ?? null,
        last_uptime_ms: lastExit?.uptimeMs ?? null,
        ms_since_last_exit: lastExit ? Date.now() - lastExit.at : null,
        respawn_attempts: state.attempts,
        app_uptime_ms: Math.round(process.uptime() * 1000),
        native_dir_exists: existsSync(folder),
        sibling_present: platform === 'win32' ? existsSync(join(folder, WINDOWS_SIBLING)) : null,
      });
    },
    spawnFailed(failure: unknown) {
      loadFailed({ reason: 'spawn_error', error_message: withoutHome(errorMessage(failure)) });
      error('whisper-helper-spawn-error', failure);
    },
    spawnThrew: (failure: unknown) => error('whisper-helper-spawn-exception', failure),
    hookRefused(errorCode: unknown) {
      if (sent.hookRefused === 0) {
        track('native_helper_hook_refused', {
          error: state.hookRefusedCode,
          respawn_attempts: state.attempts,
        });
      }
      sent.hookRefused += 1;
      error(
        'whisper-helper-hook-failed',
        `Keyboard hook failed to install - ${label} hotkey will not work. Error code: ${errorCode}`,
        {
          errorCode,
          message: `${label} hotkey is not working. Please check if antivirus is blocking the application or try restarting the app.`,
        },
      );
    },
    timerFailed: (errorCode: unknown) =>
      error(
        'whisper-helper-timer-failed',
        `Helper timer failed to create - ${label} hotkey will not work. Error code: ${errorCode}`,
        {
          errorCode,
          message: `Helper initialization failed. ${label} hotkey will not work. Please try restarting the app.`,
        },
      ),
    noReply: () =>
      error(
        'whisper-helper-timeout',
        `Helper did not initialize properly - ${label} hotkey may not work. Check if antivirus is blocking the application.`,
        {
          message: `The keyboard helper did not initialize. ${label} hotkey may not work. Please check if antivirus is blocking the application or try restarting.`,
        },
      ),
    exited(exit: HelperExitRecord, { path, quitting }: { path: string; quitting: boolean }) {
      const { code, exitCodeHex, signal } = exit;
      const isNews = !exit.killedByApp && !quitting && code !== 0 && !state.helperNeedsPermission;
      if (isNews && shouldReportHelperExit(sent.exits)) {
        sent.exits += 1;
        track('native_helper_exited', {
          code,
          exit_hex: exitCodeHex,
          signal,
          uptime_ms: exit.uptimeMs,
          respawn_attempts: state.attempts,
          binary_still_present: existsSync(path),
          hook_error: state.hookRefusedCode,
        });
      }
      const metadata = { code, exitCodeHex, signal };
      const fate = `code: ${code} (${exitCodeHex}), signal: ${signal}`;
      if (exitCodeHex === '0xC0000135') {
        error(
          'whisper-helper-missing-dll',
          "Keyboard helper failed to start (missing DLL). Install the compiler vendor's runtime redistributable, or ship a statically linked helper.",
          metadata,
        );
      }
      if (exitCodeHex === '0xC0000005') {
        error('whisper-helper-crash', `Helper crashed with ACCESS_VIOLATION - ${fate}`, metadata);
      } else if (code && shouldReportHelperExit(sent.abnormalExits)) {
        sent.abnormalExits += 1;
        error('whisper-helper-exit', `Helper exited abnormally - ${fate}`, {
          ...metadata,
          attempts: state.attempts,
        });
      }
    },
    recovered() {
      if (!shouldReportHelperExit(sent.recovered)) return;
      sent.recovered += 1;
      const { recoveryStartedAt } = state;
      track('native_helper_recovered', {
        reason: state.recoveryReason,
        attempts: state.attempts,
        after_ms: recoveryStartedAt === null ? null : Date.now() - recoveryStartedAt,
        hook_error: state.hookErrorForTelemetry,
      });
    },
  };
};

export type HelperReports = ReturnType<typeof helperReports>;
