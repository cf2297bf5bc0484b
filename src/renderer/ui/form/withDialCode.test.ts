import { expect, test } from 'vitest';
import { withDialCode } from './withDialCode.ts';

const us = { iso2: 'us', dialCode: '1' };
const de = { iso2: 'de', dialCode: '49' };
const it = { iso2: 'it', dialCode: '39' };

test.each([
  ['2025550143', '', us, '+12025550143'],
  ['1 (202) 555-0143', '', us, '+12025550143'],
  ['2', '+49 30 1234', us, '+12'],
  ['030 1234567', '', de, '+49301234567'],
  ['0044 20 7946 0958', '', de, '+442079460958'],
  ['06 1234 5678', '', it, '+390612345678'],
  ['+442079460958', '', de, null],
  ['+', '', de, null],
  ['', '+49 30', de, null],
  ['49 30 1234', '+49 30 1234', de, null],
])('%s after "%s" is %s', (text, before, country, phone) =>
  expect(withDialCode(text, before, country)).toBe(phone),
);
