// Every check, in the order in which a fault shows soonest. Sets up what is missing first.
import { spawnSync } from 'node:child_process';
import { delimiter, join } from 'node:path';
import { ensureSetup, root } from './setup.mjs';

ensureSetup('test');

const windows = process.platform === 'win32';
const bin = join(root, 'node_modules', '.bin');
// The tools run on the project's own Node, which stands first on the path.
const env = { ...process.env, PATH: `${bin}${delimiter}${process.env.PATH}` };

const steps = [
  ['Types', 'tsc'],
  ['Lint and format', 'biome', 'check'],
  ['Unit tests', 'vitest', 'run', '--project', 'unit'],
  ['Build', 'node', 'scripts/build.mjs'],
  ['End to end, on virtual displays', 'vitest', 'run', '--project', 'e2e'],
  ['Real keys at full speed', 'vitest', 'run', '--project', 'keys'],
];

for (const [title, command, ...args] of steps) {
  console.log(`\n── ${title}`);
  const started = Date.now();
  const { status } = spawnSync(join(bin, command), args, {
    cwd: root,
    stdio: 'inherit',
    env,
    shell: windows,
  });
  if (status !== 0) {
    console.error(`\n${title}: failed.`);
    process.exit(status ?? 1);
  }
  console.log(`   ${((Date.now() - started) / 1000).toFixed(1)} s`);
}
console.log('\nAll checks passed.');
