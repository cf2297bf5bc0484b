import { join } from 'node:path';
import { forkInGroup } from '../harness/forkInGroup.ts';

forkInGroup(join(import.meta.dirname, 'run.ts'), process.argv.slice(2)).once('exit', (code) => {
  process.exitCode = code ?? 1;
});
