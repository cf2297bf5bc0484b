import { expect, test } from 'vitest';
import { countBackspaces } from './text.ts';

test.each([
  ['hello', 5],
  // A letter with its accent goes in one press, also where it is written as two signs.
  ['e\u0301te\u0301', 3],
  ['й', 1],
  ['มีก', 3],
  ['नमस्ते', 6],
  ['👍🏽1️⃣', 2],
  ['안녕', 2],
])('%s goes with %i presses of Backspace', (text, presses) => {
  expect(countBackspaces(text)).toBe(presses);
});
