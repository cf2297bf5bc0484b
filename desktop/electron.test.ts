import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import * as electron from './electron.ts';

const ROOT = join(import.meta.dirname, '..', 'src', 'main');

const sources = readdirSync(ROOT, { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.ts$/.test(file) && !/\.(test|fake)\.ts$/.test(file))
  .map((file) => readFileSync(join(ROOT, file), 'utf8'));

/** Names that are there at run time; types are not. */
const imported = (source: string) =>
  [...source.matchAll(/import \{([^}]*)\} from 'electron'/g)]
    .flatMap(([, names]) => names!.split(','))
    .map((name) => name.trim())
    .filter((name) => name && !name.startsWith('type '));

test('offers everything that the main process calls', () => {
  const offered = electron as unknown as Record<string, object>;
  const missing = new Set<string>();
  for (const source of sources) {
    for (const name of imported(source)) {
      if (!offered[name]) missing.add(name);
      for (const [, member] of source.matchAll(new RegExp(`(?<!')\\b${name}\\??\\.(\\w+)\\b(?!')`, 'g'))) {
        if (offered[name] && !(member! in offered[name])) missing.add(`${name}.${member}`);
      }
    }
  }
  expect([...missing]).toEqual([]);
});
