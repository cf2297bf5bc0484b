// Runs a TypeScript file with the project's own Node, which may be newer than the one on the machine.
import { spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { ownNode } from './places.mjs';

// The service hears by the channel that this process has ended, however it did.
const child = spawn(ownNode, process.argv.slice(2), { stdio: ['inherit', 'inherit', 'inherit', 'ipc'] });
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
// npm passes a signal to its shell only, which dies of it and tells nobody.
const shell = process.ppid;
const groupOf = (pid) => readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ').at(-1).split(' ')[2];
/** The shell may have died before it was looked for: whoever takes over its children is of another group. */
const isForeign = () => {
  try {
    return groupOf(shell) !== groupOf('self');
  } catch {
    // Only Linux has these files.
    return shell === 1;
  }
};
if (process.env.npm_lifecycle_event) {
  const wasLate = isForeign();
  const endWithShell = () => (wasLate || process.ppid !== shell) && child.kill();
  endWithShell();
  setInterval(endWithShell, 200).unref();
}
child.once('error', (error) => {
  console.error(`${ownNode} did not start: ${error.message}. Run "npm run setup" first.`);
  process.exit(1);
});
child.once('exit', (status) => process.exit(status ?? 1));
