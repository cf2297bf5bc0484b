/** A helper ends with its program. One that hangs doesn't, and would go on listening. */
import { readdirSync, readFileSync } from 'node:fs';
import { nativeHelperPath } from './helperPath.ts';

const partsOf = (pid: string, file: string) => readFileSync(`/proc/${pid}/${file}`, 'latin1').split('\0');

/** The program that started it; a process whose parent has ended gets another one. */
const parentOf = (pid: string) => /^PPid:\s*(\d+)$/m.exec(readFileSync(`/proc/${pid}/status`, 'latin1'))?.[1];

const isStale = (pid: string, paths: readonly string[]) => {
  try {
    if (!paths.includes(partsOf(pid, 'cmdline').at(-2) ?? '')) return false;
    const program = partsOf(pid, 'environ').find((entry) => entry.startsWith('TANDRIVEL_PROGRAM='));
    return program !== undefined && program.split('=')[1] !== parentOf(pid);
  } catch {
    // The process has just ended, or is somebody else's.
    return false;
  }
};

/** Ends only helpers of this installation whose own program is gone; answers how many. */
export const endStaleHelpers = (
  paths = [true, false].map((usesEvdevHelper) => nativeHelperPath({ platform: 'linux', usesEvdevHelper })),
): number => {
  if (process.platform !== 'linux') return 0;
  const stale = readdirSync('/proc').filter((name) => /^\d+$/.test(name) && isStale(name, paths));
  for (const pid of stale) process.kill(Number(pid), 'SIGKILL');
  return stale.length;
};
