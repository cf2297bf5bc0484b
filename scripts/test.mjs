// Every check, in the order in which a fault shows soonest. Sets up what is missing first.
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { constants, setPriority } from 'node:os';
import { delimiter, join } from 'node:path';
import { ownNode, root } from './places.mjs';
import { ensureSetup } from './setup.mjs';

await ensureSetup('test');

const bin = join(root, 'node_modules', '.bin');
// The tools run on the project's own Node, which stands first on the path.
const env = { ...process.env, PATH: `${bin}${delimiter}${process.env.PATH}` };
const { isTTY } = process.stdout;

const vitest = (...projects) => [
  'node_modules/vitest/vitest.mjs',
  'run',
  ...projects.flatMap((name) => ['--project', name]),
];

/** Those in one row run side by side, if there are enough cores for who yields to another. */
const steps = [
  [
    { title: 'Types', args: ['node_modules/typescript/bin/tsc'] },
    { title: 'Lint and format', args: ['node_modules/@biomejs/biome/bin/biome', 'check'] },
    { title: 'Build', args: ['scripts/build.mjs'] },
  ],
  [
    // They want the whole processor, the keys hardly any of it, but at once.
    { title: 'Unit tests', args: vitest('unit'), yields: true },
    { title: 'Each screen', args: vitest('screens'), yields: true },
    { title: 'Real keys at full speed', args: vitest('keys') },
  ],
  [{ title: 'End to end, on virtual displays', args: vitest('e2e', 'programs') }],
];

/** Cores that a step leaves to the one beside it: a low priority alone still costs that one milliseconds. */
const LEFT_FREE = 3;

/** All cores that this process may use, but for the last ones; nothing where that would leave too few. */
const mostCores = () => {
  if (process.platform !== 'linux' || spawnSync('taskset', ['--version']).status !== 0) return null;
  const [, list = ''] = /^Cpus_allowed_list:\s*(\S+)/m.exec(readFileSync('/proc/self/status', 'utf8')) ?? [];
  const cores = list.split(',').flatMap((range) => {
    const [first, last = first] = range.split('-').map(Number);
    return Array.from({ length: last - first + 1 }, (_, at) => first + at);
  });
  return cores.length > 2 * LEFT_FREE ? cores.slice(0, -LEFT_FREE).join(',') : null;
};
const yieldedCores = mostCores();

const print = (title, seconds, output = '') => {
  console.log(`\n── ${title}`);
  process.stdout.write(output);
  if (seconds !== undefined) console.log(`   ${seconds} s`);
};

/** The first one of its row writes as it goes; what the others have to say follows when they have ended. */
const run = async ({ title, args, yields }, isFirst) => {
  const started = Date.now();
  if (isFirst) print(title);
  const [program, ...rest] = yields && yieldedCores ? ['taskset', '-c', yieldedCores, ownNode] : [ownNode];
  const child = spawn(program, [...rest, ...args], {
    cwd: root,
    stdio: isFirst ? 'inherit' : ['ignore', 'pipe', 'pipe'],
    env: isFirst || !isTTY ? env : { ...env, FORCE_COLOR: '1' },
  });
  if (yields && yieldedCores) setPriority(child.pid, constants.priority.PRIORITY_LOW);
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding('utf8').on('data', (text) => {
      output += text;
    });
  }
  const [status, signal] = await once(child, 'close');
  const seconds = ((Date.now() - started) / 1000).toFixed(1);
  if (isFirst) console.log(`   ${seconds} s`);
  return { title, status, signal, output, seconds };
};

const rows = steps.flatMap((row) =>
  row.some(({ yields }) => yields) && !yieldedCores ? row.map((step) => [step]) : [row],
);

for (const row of rows) {
  const runs = row.map((step, at) => run(step, at === 0));
  const failed = [];
  for (const [at, running] of runs.entries()) {
    const { title, status, signal, output, seconds } = await running;
    if (at > 0) print(title, seconds, output);
    if (status !== 0) failed.push(`${title} (ended with ${signal ?? status})`);
  }
  if (failed.length > 0) {
    console.error(`\n${failed.join(', ')}: failed.`);
    process.exit(1);
  }
}
console.log('\nAll checks passed.');
