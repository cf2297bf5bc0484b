// Runs a TypeScript file with the project's own Node, which may be newer than the one on the machine.
import { spawnSync } from 'node:child_process';
import { ownNode } from './setup.mjs';

const { status, error } = spawnSync(ownNode, process.argv.slice(2), {
  stdio: 'inherit',
});
if (error) console.error(`${ownNode} did not start: ${error.message}. Run "npm run setup" first.`);
process.exit(status ?? 1);
