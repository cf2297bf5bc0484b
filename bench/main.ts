// Prints every figure beside its goal: `npm run bench`, or `npm run bench cache typing` for some of them.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { forkInGroup } from '../e2e/harness/forkInGroup.ts';
import type { Figure } from './figure.ts';
import { table } from './table.ts';

const LIMIT_MS = 10 * 60_000;

const here = import.meta.dirname;
const deadline = Date.now() + LIMIT_MS;

const measure = (name: string): Promise<Figure[]> =>
  new Promise((resolve, reject) => {
    const child = forkInGroup(join(here, 'runBench.ts'), [join(here, `${name}.bench.ts`)], {
      timeout: Math.max(1, deadline - Date.now()),
    });
    let figures: Figure[] | null = null;
    child.on('message', (measured) => {
      figures = measured as Figure[];
    });
    child.on('error', reject);
    child.on('exit', (code, signal) => {
      if (figures) resolve(figures);
      else if (signal) reject(new Error(`ended by ${signal} (all together have 10 minutes)`));
      else reject(new Error(`exit code ${code}`));
    });
  });

const known = readdirSync(here)
  .filter((file) => file.endsWith('.bench.ts'))
  .map((file) => file.slice(0, -'.bench.ts'.length));
const asked = process.argv.slice(2);
const unknown = asked.filter((name) => !known.includes(name));
if (unknown.length > 0) {
  console.error(`No bench named ${unknown.join(', ')}. There are: ${known.join(', ')}.`);
  process.exit(2);
}

const results = new Map<string, Figure[]>();
for (const name of asked.length > 0 ? asked : known) {
  console.error(`measuring ${name} …`);
  try {
    results.set(name, await measure(name));
  } catch (error) {
    console.error(`${name} failed: ${(error as Error).message}`);
    process.exitCode = 1;
  }
}

console.log(`\n${table(results).join('\n')}`);
if ([...results.values()].flat().some(({ ok }) => ok === false)) process.exitCode = 1;
