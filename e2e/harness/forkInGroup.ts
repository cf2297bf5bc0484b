import { type ChildProcess, type ForkOptions, fork } from 'node:child_process';

/** Windows has no process groups. */
const endGroup = (leader: number) => {
  if (process.platform === 'win32') return;
  try {
    process.kill(-leader);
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
    endGroup(pid);
    process.exit(1);
  };
  process.once('SIGINT', interrupted).once('SIGTERM', interrupted);
  child.once('exit', () => {
    process.off('SIGINT', interrupted).off('SIGTERM', interrupted);
    endGroup(pid);
  });
  return child;
};
