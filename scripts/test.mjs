// Every check, in the order in which a fault shows soonest. Sets up what is missing first.
import { spawnSync } from 'node:child_process';
import { delimiter, join } from 'node:path';
import { ensureSetup, ownNode, root } from './setup.mjs';

ensureSetup('test');

const bin = join(root, 'node_modules', '.bin');
// The tools run on the project's own Node, which stands first on the path.
const env = { ...process.env, PATH: `${bin}${delimiter}${process.env.PATH}` };

const steps = [
  ['Types', 'node_modules/typescript/bin/tsc'],
  ['Lint and format', 'node_modules/@biomejs/biome/bin/biome', 'check'],
  ['Unit tests', 'node_modules/vitest/vitest.mjs', 'run', '--project', 'unit'],
  ['Build', 'scripts/build.mjs'],
  ['End to end, on virtual displays', 'node_modules/vitest/vitest.mjs', 'run', '--project', 'e2e'],
  ['Several programs at once', 'node_modules/vitest/vitest.mjs', 'run', '--project', 'programs'],
  ['Real keys at full speed', 'node_modules/vitest/vitest.mjs', 'run', '--project', 'keys'],
];

for (const [title, ...args] of steps) {
  console.log(`\n── ${title}`);
  const started = Date.now();
  const { status } = spawnSync(ownNode, args, {
    cwd: root,
    stdio: 'inherit',
    env,
  });
  if (status !== 0) {
    console.error(`\n${title}: failed.`);
    process.exit(status ?? 1);
  }
  console.log(`   ${((Date.now() - started) / 1000).toFixed(1)} s`);
}
console.log('\nAll checks passed.');
