import { expect, test } from 'vitest';
import { snippetRows } from '#main/matcher/snippetRows.fake.ts';
import { runAtOnce } from './slices.ts';
import { createTriggerIndex } from './triggerIndex.ts';

const indexOf = (...literals: string[]) => {
  const index = createTriggerIndex();
  runAtOnce(index.rebuildSteps(snippetRows(...literals)));
  runAtOnce(index.learnPunctuation(literals));
  return index;
};

test.each([
  [';SIG', [';sig', ';sig'], [1, 2]],
  [';Sig', [';sig', ';Sig'], [2]],
  [';cafe', [';café'], [1]],
  [';cafe', [';café', ';cafe'], [2]],
  [';cafe', [';café', ';cafè'], undefined],
  [';lodz', [';łódź'], [1]],
  [';café', [';cafe'], [1]],
  ['constructor', [], undefined],
])('%j finds in %j the snippets %j', (typed, literals, ids) => {
  expect(
    indexOf(...literals)
      .lookUp(typed)
      ?.entries.map(({ id }) => id),
  ).toEqual(ids);
});

test('knows the punctuation that belongs to a trigger', () => {
  const index = indexOf('e.g.', ';a,b', 'sig');
  expect([...index.delimitersInTriggers].sort()).toEqual([',', '.', ';']);
  const inside = ['e.', 'say e.g.', ';A,', 'x;a,', 'pre.', 'be.', 'a,'];
  expect(inside.filter((text) => index.standsInsideTrigger(text))).toEqual(['e.', 'say e.g.', ';A,', 'x;a,']);
});
