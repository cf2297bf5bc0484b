import { expect, test } from 'vitest';
import { intoCell } from './intoCell.ts';

test('a line goes into a cell without HTML; rows, columns and keys stay as they are', () => {
  const others = [{ text: 'a\nb', html: '<p>a</p><p>b</p>' }, { text: 'a\tb', html: '<td>' }, { key: 'tab' }];
  expect(intoCell([{ text: 'a b', html: '<p>a <b>b</b></p>' }, ...others])).toEqual([
    { text: 'a b', html: '', rtf: '' },
    ...others,
  ]);
});
