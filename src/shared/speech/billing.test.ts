import { expect, test } from 'vitest';
import { computeBilledCredits, isMiniLanguage, maxAffordableDuration } from './billing.ts';

const MINI = false;
const ENHANCED = true;

test.each([
  [3, MINI, 0.5],
  [3, ENHANCED, 1],
  [10, MINI, 1.66],
  [10, ENHANCED, 3.33],
  [60, ENHANCED, 20],
  [0.06, MINI, 0.01],
  [0, MINI, 0],
  [-3, MINI, 0],
  [Number.NaN, ENHANCED, 0],
])('%s s (enhanced: %s) cost %s credits', (seconds, enhanced, credits) => {
  expect(computeBilledCredits(seconds, enhanced)).toBe(credits);
});

test.each([
  [1, MINI, 6],
  [1, ENHANCED, 3],
  [0.2, MINI, 1.2],
  [0.01, ENHANCED, 0.03],
  [Number.POSITIVE_INFINITY, MINI, 0],
])('%s credits (enhanced: %s) pay for %s s', (credits, enhanced, seconds) => {
  expect(maxAffordableDuration(credits, enhanced)).toBe(seconds);
});

test('the small model knows six languages', () => {
  expect(['EN', 'it', 'ro', '', null].map(isMiniLanguage)).toEqual([true, true, false, false, false]);
});
