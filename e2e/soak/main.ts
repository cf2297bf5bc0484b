/**
 * Does what a working day does, at random, in four applications: snippets by trigger and by hotkey, forms, the picker,
 * quick access, suggestions, AI commands and dictation, while the library changes, the service restarts and the
 * clipboard is used; and says what went wrong. npm run soak -- [--count 1000] [--seed 1] [--only dictation]
 * [--busy], which keeps every core at work meanwhile. With --company three people at three computers do it together,
 * with one service, a team's library and an administrator, while languages change, a computer sleeps and a line breaks
 */
import { join } from 'node:path';
import { forkInGroup } from '../harness/forkInGroup.ts';

const args = process.argv.slice(2);
const script = args.includes('--company') ? 'company.ts' : 'run.ts';
forkInGroup(join(import.meta.dirname, script), args).once('exit', (code) => {
  process.exitCode = code ?? 1;
});
