import { spawn } from 'node:child_process';
import { availableParallelism } from 'node:os';

/** Other programs that want all that the computer can do; answers how to end them. */
export const keepCoresBusy = (): (() => void) => {
  const hogs = Array.from({ length: availableParallelism() }, () =>
    spawn(process.execPath, ['-e', 'for (;;);'], { stdio: 'ignore' }),
  );
  return () => {
    for (const hog of hogs) hog.kill('SIGKILL');
  };
};
