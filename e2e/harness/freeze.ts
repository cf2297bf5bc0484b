import { spawn } from 'node:child_process';
import { processTree } from '../../bench/processes.ts';
import type { Display } from './display.ts';

/** Stops a program and all that it has started, and answers how to let them go on. */
export const freeze = (pid: number): (() => void) => {
  const pids = processTree(pid).map((it) => it.pid);
  const tell = (signal: NodeJS.Signals) => {
    for (const one of pids) {
      try {
        process.kill(one, signal);
      } catch {
        // The process has ended.
      }
    }
  };
  tell('SIGSTOP');
  return () => tell('SIGCONT');
};

/** The application in front, as if it hung. */
export const freezeFront = async (display: Display): Promise<() => void> =>
  freeze(Number(await display.tool('xdotool', 'getactivewindow', 'getwindowpid')));

/** How long each of so many rounds hangs: the given times once; a longer series, at random between 0.1 and 3 s. */
export const hangTimes = (
  times: readonly number[],
  rounds = Number(process.env.HANG_ROUNDS ?? 1),
): number[] =>
  rounds <= 1
    ? [...times]
    : Array.from({ length: rounds * times.length }, () => Math.round(100 + 2900 * Math.random()));

/** As on a busy computer. In a process of its own: this one may wait for a display that the halted program holds. */
export const haltAgainAndAgain = (pid: number): (() => void) => {
  const script = `while kill -STOP ${pid}; do sleep 0.025; kill -CONT ${pid}; sleep 0.035; done`;
  const child = spawn('sh', ['-c', script], { stdio: 'ignore' });
  return () => {
    child.kill();
    process.kill(pid, 'SIGCONT');
  };
};
