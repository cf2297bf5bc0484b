import { processTree } from '../../bench/processes.ts';
import type { Display } from './display.ts';

/** Stops the application in front as if it hung, and answers how to let it go on. */
export const freezeFront = async (display: Display): Promise<() => void> => {
  const pid = Number(await display.tool('xdotool', 'getactivewindow', 'getwindowpid'));
  const pids = processTree(pid).map((it) => it.pid);
  const tell = (signal: NodeJS.Signals) => {
    for (const one of pids) {
      try {
        process.kill(one, signal);
      } catch {
        // It has ended.
      }
    }
  };
  tell('SIGSTOP');
  return () => tell('SIGCONT');
};

/** How long each of so many rounds hangs: the given times once; a longer series, at random between 0.1 and 3 s. */
export const hangTimes = (
  times: readonly number[],
  rounds = Number(process.env.HANG_ROUNDS ?? 1),
): number[] =>
  rounds <= 1
    ? [...times]
    : Array.from({ length: rounds * times.length }, () => Math.round(100 + 2900 * Math.random()));
