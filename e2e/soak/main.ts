/**
 * Expands snippets at random into three applications while the library changes, the service restarts and other
 * programs use the clipboard, and counts what went wrong: npm run soak -- [--count 1000] [--seed 1]
 * [--busy], which keeps every core at work meanwhile
 */
import { join } from 'node:path';
import { forkInGroup } from '../harness/forkInGroup.ts';

forkInGroup(join(import.meta.dirname, 'run.ts'), process.argv.slice(2)).once('exit', (code) => {
  process.exitCode = code ?? 1;
});
