/**
 * The small program beside this one that hears the keys of the whole desktop. One runs at a time; when it ends,
 * the program goes on without it until the next is ready.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { logger } from '#main/log.ts';
import type { PermissionOfHelper } from '#main/permissions/mac/trustMonitor.ts';
import { errorMessage } from '#shared/plainError.ts';
import type { HelperHealth } from '#shared/records.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { commandLine } from './commandLine.ts';
import { type HelperEventKind, type HelperEvents, readHelperEvent } from './helperEvents.ts';
import { helperLines } from './helperLines.ts';
import { createHelperRecovery, type Say } from './helperRecovery.ts';
import { type HelperReportNeeds, helperReports } from './helperReports.ts';
import { hasExited, isReady, newHelperState, type RunningHelper } from './helperState.ts';
import { helperStderrSignalsPermissionRequired } from './helperStderr.ts';

const log = logger('helper');

const DRAINS_WITHIN_MS = 500;
const KILL_AFTER_MS = 1000;
const QUIT_KILL_AFTER_MS = 500;

export interface HelperHappenings extends HelperEvents {
  /** No helper tells of keys now: what was held counts as let go. `exited` when one had been started. */
  gone: { exited: boolean };
  /** The helper runs on, and no command reaches it any more. */
  unreachable: object;
}
type Happening = keyof HelperHappenings;
type Listener<Kind extends Happening> = (fields: HelperHappenings[Kind]) => void;

export interface NativeHelper {
  start(): void;
  /** Hears this and every later helper; answers how to stop listening. */
  on<Kind extends Happening>(kind: Kind, listener: Listener<Kind>): () => void;
  /** Writes one command; false when no helper takes it, or when a word can't stand in a command. */
  send(...words: string[]): boolean;
  isWritable(): boolean;
  isReady(): boolean;
  wasEverReady(): boolean;
  /** The helper reads the keyboards itself, as in a Wayland session. */
  usesInputDevices(): boolean;
  health(): HelperHealth;
  /** The user asks for another try. */
  retry(): HelperHealth;
  /** Lets go of the chord that is held to speak; false when the helper can't be reached, and then it is ended. */
  forceRelease(): Promise<boolean>;
  /** Things have changed: the next one may be another program, and the failures so far no longer count. */
  restart(): void;
  /** Gently, with the program's own end. */
  stop(): void;
  /** At once. */
  kill(): void;
  /** macOS: it hears keys only with a permission, as the program does. */
  permission: PermissionOfHelper;
}

export interface NativeHelperNeeds extends HelperReportNeeds {
  /** The helper's file, asked for at each start. */
  path(): string;
  usesInputDevices(): boolean;
  isQuitting(): boolean;
  debugLine(line: string): void;
  showHealth(health: HelperHealth): void;
  spawnHelper?: (path: string) => ChildProcess;
}

/** They are scripts, which run on what runs this program. Windows doesn't start them by themselves. */
const spawnHelperFile = (path: string) => {
  const [program, words] = process.platform === 'win32' ? [process.execPath, [path]] : [path, []];
  return spawn(program, words, {
    stdio: 'pipe',
    windowsHide: true,
    env: {
      ...process.env,
      TANDRIVEL_NODE: process.execPath,
      TANDRIVEL_PROGRAM: String(process.pid),
      ELECTRON_RUN_AS_NODE: '1',
      // Meant for other programs, and with some of them a script needs the usual ending.
      NODE_OPTIONS: undefined,
    },
  });
};

const valueText = (value: unknown) => {
  if (value === undefined) return '';
  if (value instanceof Error) return ` | ${value.stack ?? value.message}`;
  return ` | ${typeof value === 'string' ? value : JSON.stringify(value)}`;
};

export const createNativeHelper = (needs: NativeHelperNeeds): NativeHelper => {
  const { platform, path, isQuitting, spawnHelper = spawnHelperFile } = needs;
  const onWindows = platform === 'win32';
  const state = newHelperState();
  const listeners = new Map<Happening, Set<Listener<never>>>();

  const say: Say = (level, text, value) => {
    log[level](text, ...(value === undefined ? [] : [value]));
    const prefix = level === 'info' ? '' : `${level.toUpperCase()} `;
    needs.debugLine(`[HELPER] ${prefix}${text}${valueText(value)}`);
  };

  const tell = <Kind extends Happening>(kind: Kind, fields: HelperHappenings[Kind]) => {
    for (const listener of listeners.get(kind) ?? []) {
      try {
        (listener as Listener<Kind>)(fields);
      } catch (error) {
        say('warn', `what follows "${kind}" failed`, error instanceof Error ? error : errorMessage(error));
      }
    }
  };

  const start = () => {
    if (onWindows) {
      if (isQuitting() || state.current) return;
      recovery.clearHelperRespawn();
      state.readyAt = 0;
      state.hookRefusedCode = null;
    } else if (state.current) {
      const replaced = state.current;
      state.current = null;
      state.readyAt = 0;
      replaced.process.kill('SIGKILL');
      tell('gone', { exited: true });
    }
    const file = path();
    if (!existsSync(file)) return recovery.missing(file);
    state.binaryMissing = false;
    if (onWindows) recovery.pushHelperHealth();
    say('info', `Starting helper: ${file}`);
    recovery.clearHelperRespawn();
    state.helperNeedsPermission = false;
    try {
      follow({ process: spawnHelper(file), replied: false, closed: false });
    } catch (error) {
      recovery.spawnThrew(error);
    }
  };

  const recovery = createHelperRecovery({
    ...needs,
    state,
    say,
    start,
    reports: helperReports(needs, state),
    gone: (exited) => tell('gone', { exited }),
  });

  const hear = (helper: RunningHelper, { kind, fields }: { kind: HelperEventKind; fields: unknown }) => {
    switch (kind) {
      case 'ready':
        recovery.replied(helper);
        say('info', 'Helper ready');
        state.respawnScheduled = false;
        state.helperEverReady = true;
        state.readyAt = Date.now();
        recovery.recovered();
        break;
      case 'hook-install-failed':
        recovery.replied(helper);
        recovery.hookRefused((fields as HelperEvents['hook-install-failed']).error);
        break;
      case 'timer-create-failed':
        recovery.replied(helper);
        recovery.timerFailed((fields as HelperEvents['timer-create-failed']).error);
        break;
      case 'evdev-permission-denied':
        // It waits for the permission, and is ready once it has a keyboard.
        recovery.replied(helper);
        break;
      case 'config':
      case 'pong':
        say('info', 'Helper config/pong', fields);
        break;
    }
    tell(kind, fields as never);
  };

  const follow = (helper: RunningHelper) => {
    const { process: child } = helper;
    state.current = helper;
    say('info', 'Helper spawned', child.pid);
    recovery.awaitReply(helper);

    for (const name of ['stdin', 'stdout', 'stderr'] as const) {
      child[name]?.on('error', (error: NodeJS.ErrnoException) => {
        if (error.code === 'EPIPE') say('info', `Helper ${name} EPIPE (helper gone) — ignored`);
        else say('warn', `Helper ${name} stream error`, { code: error.code, message: error.message });
        if (name === 'stdin' && state.current === helper) tell('unreachable', {});
      });
    }
    const take = helperLines(
      (raw) => {
        const event = readHelperEvent(raw, platform);
        if (event) hear(helper, event);
      },
      (text, value) => say('warn', text, value),
    );
    child.stdout?.setEncoding('utf8').on('data', (chunk: string) => {
      // What a helper says after it was replaced or sent away would mix with the next one's.
      if (state.current === helper && !helper.closed && !(onWindows && child.killed)) take(chunk);
    });
    child.stderr?.setEncoding('utf8').on('data', (text: string) => {
      say('warn', 'stderr', text.trimEnd());
      if (platform !== 'darwin' || state.helperNeedsPermission) return;
      state.helperNeedsPermission = helperStderrSignalsPermissionRequired(text);
      if (state.helperNeedsPermission) {
        log.warn('it needs the Accessibility permission: it starts again once that is granted');
      }
    });
    child.on(onWindows ? 'close' : 'exit', (code, signal) => recovery.exited(helper, code, signal));
    child.on('error', (error) => recovery.failedToSpawn(helper, error));
  };

  const input = () => {
    const stdin = state.current?.process.stdin;
    return stdin?.writable && !stdin.destroyed ? stdin : null;
  };

  const endGently = (helper: RunningHelper, killAfterMs: number) => {
    helper.process.kill();
    setTimeout(() => {
      if (!hasExited(helper)) helper.process.kill('SIGKILL');
    }, killAfterMs).unref();
  };

  return {
    start,
    on(kind, listener) {
      const all = listeners.get(kind) ?? new Set();
      listeners.set(kind, all.add(listener as Listener<never>));
      return () => all.delete(listener as Listener<never>);
    },
    send(...words) {
      const line = commandLine(words);
      const stdin = input();
      if (line === null || !stdin) return false;
      stdin.write(`${line}\n`);
      return true;
    },
    isWritable: () => input() !== null,
    isReady: () => isReady(state),
    wasEverReady: () => state.helperEverReady,
    usesInputDevices: needs.usesInputDevices,
    health: recovery.currentHelperHealth,
    retry() {
      if (!isReady(state) && !isQuitting()) {
        state.attempts = 0;
        state.gaveUp = false;
        start();
      }
      return recovery.currentHelperHealth();
    },
    async forceRelease() {
      const helper = state.current;
      const stdin = input();
      if (!helper || !stdin) return false;
      const metadata = { command: 'force-release' };
      try {
        if (stdin.write('force-release\n')) return true;
        if (await waitUntil(() => !stdin.writableNeedDrain && !stdin.destroyed, 10, DRAINS_WITHIN_MS)) {
          return true;
        }
        needs.reportError({
          from: 'whisper-stdin-write-failed',
          error: new Error('force-release stdin write failed (pipe full/broken)'),
          metadata,
        });
      } catch (error) {
        needs.reportError({ from: 'whisper-stdin-write-exception', error, metadata });
      }
      if (onWindows) recovery.terminateNativeHelper(helper, 'force-release not accepted');
      else endGently(helper, KILL_AFTER_MS);
      return false;
    },
    restart() {
      state.attempts = 0;
      if (state.current) endGently(state.current, KILL_AFTER_MS);
      else if (!isQuitting()) start();
    },
    stop() {
      recovery.clearHelperRespawn();
      if (state.current) endGently(state.current, QUIT_KILL_AFTER_MS);
    },
    kill: () => state.current?.process.kill('SIGKILL'),
    permission: {
      isNeeded: () => state.helperNeedsPermission,
      isAlive: () => state.current !== null,
      isRespawnScheduled: () => state.respawnScheduled,
      release() {
        state.current?.process.kill();
        state.helperNeedsPermission = true;
      },
      forgetAttempts() {
        state.attempts = 0;
      },
    },
  };
};
