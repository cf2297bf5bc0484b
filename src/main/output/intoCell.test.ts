import { expect, test } from 'vitest';
import { intoCell } from './intoCell.ts';

test('a line goes into a cell without HTML; rows, columns and keys stay as they are', () => {
  const others = [{ text: 'a\nb', html: '<p>a</p><p>b</p>' }, { text: 'a\tb', html: '<td>' }, { key: 'tab' }];
  expect(intoCell([{ text: 'a b', html: '<p>a <b>b</b></p>' }, ...others], false)).toEqual([
    { text: 'a b', html: '', rtf: '' },
    ...others,
  ]);
});

test('who types in a cell is asked only behind the key that leads out of it', () => {
  const line = { text: 'a', html: '<b>a</b>' };
  const bare = { text: 'a', html: '', rtf: '' };
  const tab = { key: 'tab' };
  expect(intoCell([line, tab, line, tab, line], true)).toEqual([line, tab, bare, tab, bare]);
  expect(intoCell([tab, line], true)).toEqual([tab, bare]);
});
