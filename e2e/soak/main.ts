/**
 * Does what a working day does, at random, in four applications: snippets by trigger and by hotkey, forms, the picker,
 * quick access, suggestions, AI commands and dictation, while the library changes, the service restarts and the
 * clipboard is used; and says what went wrong. npm run soak -- [--count 1000] [--seed 1] [--only dictation]
 * [--busy], which keeps every core at work meanwhile
 */
import { join } from 'node:path';
import { forkInGroup } from '../harness/forkInGroup.ts';

forkInGroup(join(import.meta.dirname, 'run.ts'), process.argv.slice(2)).once('exit', (code) => {
  process.exitCode = code ?? 1;
});
