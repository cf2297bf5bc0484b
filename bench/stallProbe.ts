// Loaded into each Node process of a program (NODE_OPTIONS): notes for how long its event loop had no time for a key.
// It counts the time that the thread itself has worked, since others measure and build on the same machine.
import { appendFileSync } from 'node:fs';
import { join } from 'node:path';

const EVERY_MS = 2;
const LEAST_MS = 8;

const workedMs = () => {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
};

const folder = process.env.STALLS_TO;
if (folder) {
  const file = join(folder, `${process.pid}.stalls`);
  let last = workedMs();
  setInterval(() => {
    const worked = workedMs();
    if (worked - last >= LEAST_MS) {
      appendFileSync(file, `${Date.now()} ${(worked - last).toFixed(1)} ${process.argv[1]}\n`);
    }
    last = workedMs();
  }, EVERY_MS).unref();
}
