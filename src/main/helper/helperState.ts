import type { ChildProcess } from 'node:child_process';
import type { HelperHealth } from '#shared/records.ts';

/** A helper's process, from its start to its end. */
export interface RunningHelper {
  process: ChildProcess;
  /** The helper has said that its hook is in place, or why not. */
  replied: boolean;
  closed: boolean;
}

export interface HelperExitRecord {
  code: number | null;
  exitCodeHex: string;
  signal: NodeJS.Signals | null;
  killedByApp: boolean;
  uptimeMs: number | null;
  at: number;
}

export type RecoveryReason = 'unkillable' | 'hook_refused' | 'binary_missing' | 'start_failed' | 'exited';

/** One record for the program's run; the helpers come and go. */
export interface HelperSupervisorState {
  current: RunningHelper | null;
  /** 0 while no helper is ready. */
  readyAt: number;
  helperEverReady: boolean;
  respawnScheduled: boolean;
  /** Failed starts in a row. */
  attempts: number;
  binaryMissing: boolean;
  gaveUp: boolean;
  recovering: boolean;
  hookRefusedCode: number | null;
  /** On macOS: until the permission is granted, a new start would fail alike. */
  helperNeedsPermission: boolean;
  recoveryReason: RecoveryReason | null;
  recoveryStartedAt: number | null;
  hookErrorForTelemetry: number | null;
  lastExit: HelperExitRecord | null;
  lastHealth: HelperHealth | null;
}

export const newHelperState = (): HelperSupervisorState => ({
  current: null,
  readyAt: 0,
  helperEverReady: false,
  respawnScheduled: false,
  attempts: 0,
  binaryMissing: false,
  gaveUp: false,
  recovering: false,
  hookRefusedCode: null,
  helperNeedsPermission: false,
  recoveryReason: null,
  recoveryStartedAt: null,
  hookErrorForTelemetry: null,
  lastExit: null,
  lastHealth: null,
});

export const isReady = ({ current, readyAt }: HelperSupervisorState): boolean =>
  current !== null && readyAt > 0;

export const hasExited = ({ process }: RunningHelper): boolean =>
  process.exitCode !== null || process.signalCode !== null;
