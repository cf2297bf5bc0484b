// Runs a TypeScript file with the project's own Node, which may be newer than the one on the machine.
import { spawnSync } from 'node:child_process';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const node = join(root, 'node_modules', '.bin', process.platform === 'win32' ? 'node.cmd' : 'node');
const { status, error } = spawnSync(node, process.argv.slice(2), {
  stdio: 'inherit',
  shell: process.platform === 'win32',
});
if (error) console.error(`${node} did not start: ${error.message}. Run "npm run setup" first.`);
process.exit(status ?? 1);
