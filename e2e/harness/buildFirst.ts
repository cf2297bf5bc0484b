/** Whatever the tests start or open is what was built last. */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';

export const setup = (): void => {
  const script = join(import.meta.dirname, '..', '..', 'scripts', 'build.mjs');
  // By itself: the test runner's own environment is another one.
  execFileSync(process.execPath, [script], { stdio: 'inherit' });
};
