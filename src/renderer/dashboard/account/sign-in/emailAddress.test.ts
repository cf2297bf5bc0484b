import { expect, test } from 'vitest';
import { suggestEmailFix } from './emailAddress.ts';

test.each([
  ['ada@gmial.com', 'ada@gmail.com'],
  ['ada@hotmal.com', 'ada@hotmail.com'],
  ['ada@Gmail.com', null],
  ['ada@mail.com', null],
  ['ada@example.org', null],
  ['ada', null],
])('%s may have been meant as %s', (typed, meant) => {
  expect(suggestEmailFix(typed)).toBe(meant);
});
