import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { findText } from './translationTable.ts';
import { translationTables } from './translationTables.ts';

const source = join(import.meta.dirname, '..');
const LOOKUP = /\b(?:t|tm|mainText|staticT|tDirect)\(\s*(?:[^'"`;]*[,?]\s*)?['"]([a-z]\w*(?:\.[\w-]+)+)['"]/g;

it('has an English text for every key that the program asks for', () => {
  const english = translationTables.get('en')!;
  const missing = globSync('**/*.{ts,tsx}', { cwd: source })
    .filter((file) => !/\.test\.tsx?$/.test(file))
    .flatMap((file) =>
      [...readFileSync(join(source, file), 'utf8').matchAll(LOOKUP)]
        .filter(([, key]) => findText(english, key!) === undefined)
        .map(([, key]) => `${file}: ${key}`),
    );
  expect(missing).toEqual([]);
});
