import { expect, test } from 'vitest';
import { tabAt } from './adminTabs.ts';

test.each([
  [null, 0],
  ['', 0],
  ['abc', 0],
  ['-3', 0],
  ['3abc', 3],
  [' 4', 4],
  ['2.9', 2],
  ['21', 21],
  ['500', 21],
])('the address with tab %j opens tool %i', (asked, place) => expect(tabAt(asked)).toBe(place));
