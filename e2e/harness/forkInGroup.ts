import { type ChildProcess, type ForkOptions, fork } from 'node:child_process';

/** Who drives a browser ends only that at a signal. */
const ENDS_WITHIN_MS = 3000;

/** Windows has no process groups. */
const endGroup = (leader: number, signal: NodeJS.Signals = 'SIGTERM') => {
  if (process.platform === 'win32') return;
  try {
    process.kill(-leader, signal);
    // A process that was put to sleep hears the signal only now.
    process.kill(-leader, 'SIGCONT');
  } catch {
    // No process of the group was left.
  }
};

/** Runs a script in a process group of its own: what it has started, such as displays, ends with it in any case. */
export const forkInGroup = (script: string, args: string[] = [], options: ForkOptions = {}): ChildProcess => {
  const child = fork(script, args, { ...options, detached: true });
  const { pid } = child;
  if (!pid) return child;
  const interrupted = () => {
    child.once('exit', () => process.exit(1));
    endGroup(pid);
    setTimeout(() => {
      endGroup(pid, 'SIGKILL');
      child.kill('SIGKILL');
    }, ENDS_WITHIN_MS);
  };
  // A signal comes by the terminal and by the script that started this one: the second must not end it at once.
  process.on('SIGINT', interrupted).on('SIGTERM', interrupted);
  child.once('exit', () => {
    process.off('SIGINT', interrupted).off('SIGTERM', interrupted);
    endGroup(pid);
  });
  return child;
};
