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
