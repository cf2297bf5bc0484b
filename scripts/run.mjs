// Runs a TypeScript file with the project's own Node, which may be newer than the one on the machine.
import { spawn } from 'node:child_process';
import { ownNode } from './places.mjs';

// The service hears by the channel that this process has ended, however it did.
const child = spawn(ownNode, process.argv.slice(2), { stdio: ['inherit', 'inherit', 'inherit', 'ipc'] });
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
// npm passes a signal to its shell only, which dies of it and tells nobody.
const shell = process.ppid;
const isOrphaned = () => process.ppid !== shell && child.kill();
if (process.env.npm_lifecycle_event) setInterval(isOrphaned, 200).unref();
child.once('error', (error) => {
  console.error(`${ownNode} did not start: ${error.message}. Run "npm run setup" first.`);
  process.exit(1);
});
child.once('exit', (status) => process.exit(status ?? 1));
