/** Why a Mac's keyboard hook may hear nothing: another program hides the typing, or the system keeps it back. */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('macSecureInput');
const run = promisify(execFile);

const FRAMEWORKS = '/System/Library/Frameworks';
const LISTEN_TO_EVENTS = 1;
const LOOKUP_MS = 5000;
const MOST_OUTPUT = 4 * 1024 * 1024;

export type InputMonitoring = 'granted' | 'denied' | 'unknown' | null;

export interface SecureInputCulprit {
  pid: number;
  name: string | null;
}

export interface MacSecureInput {
  /** Null: it can't be told. */
  isSecureEventInputEnabled(): boolean | null;
  inputMonitoringAccess(): InputMonitoring;
  /** Never rejects. */
  findSecureInputCulprit(): Promise<SecureInputCulprit | null>;
}

export const mapIOHIDAccess = (access: number): InputMonitoring =>
  (['granted', 'denied', 'unknown'] as const)[access] ?? null;

export const parseSecureInputPid = (text: string): number | null => {
  const pid = Number(/"kCGSSessionSecureInputPID"\s*=\s*(\d+)/.exec(text)?.[1]);
  return pid > 0 && Number.isFinite(pid) ? pid : null;
};

export const culpritNameFromComm = (output: string): string | null => {
  const path = output.trim();
  const pieces = path.split('/').filter(Boolean);
  const bundle = pieces.find((piece) => /\.app$/i.test(piece));
  return (bundle?.replace(/\.app$/i, '') ?? pieces.at(-1) ?? path) || null;
};

/** Bound at the first question; what is missing then stays missing. */
const boundOnce = <T>(
  bind: () => (...args: never[]) => unknown,
  missing: string,
  ask: (call: (...args: unknown[]) => unknown) => T,
) => {
  let call: ((...args: unknown[]) => unknown) | null | undefined;
  return (): T | null => {
    if (call === undefined) {
      try {
        call = bind() as (...args: unknown[]) => unknown;
      } catch (error) {
        call = null;
        log.info(missing, error);
      }
    }
    try {
      return call && ask(call);
    } catch {
      return null;
    }
  };
};

const findCulprit = async (): Promise<SecureInputCulprit | null> => {
  const limits = { timeout: LOOKUP_MS, maxBuffer: MOST_OUTPUT };
  try {
    const search = 'ioreg -l -w 0 | grep -m1 kCGSSessionSecureInputPID';
    const pid = parseSecureInputPid((await run('/bin/sh', ['-c', search], limits)).stdout);
    if (pid === null) return null;
    const name = await run('/bin/ps', ['-p', String(pid), '-o', 'comm='], limits).then(
      ({ stdout }) => culpritNameFromComm(stdout),
      () => null,
    );
    return { pid, name };
  } catch {
    return null;
  }
};

export const macSecureInput = (): MacSecureInput => ({
  isSecureEventInputEnabled: boundOnce(
    () =>
      foreignFunctions()
        .load(`${FRAMEWORKS}/Carbon.framework/Carbon`)
        .func('bool IsSecureEventInputEnabled()'),
    'Carbon binding unavailable — Secure Input detection off:',
    (isEnabled) => Boolean(isEnabled()),
  ),
  inputMonitoringAccess: boundOnce(
    () =>
      foreignFunctions()
        .load(`${FRAMEWORKS}/IOKit.framework/IOKit`)
        .func('uint32_t IOHIDCheckAccess(uint32_t request)'),
    'IOKit binding unavailable — Input Monitoring probe off:',
    (checkAccess) => mapIOHIDAccess(Number(checkAccess(LISTEN_TO_EVENTS))),
  ),
  findSecureInputCulprit: findCulprit,
});
