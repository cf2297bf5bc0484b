import { expect, test } from 'vitest';
import { macLetterKeyOn } from './macLetterKey.ts';

test('the key for a Command chord is the one that types the letter with Command held', () => {
  const fallback = { hook: 47, mac: 9 };
  const dvorakQwerty = [
    [47, { sc: 9, base: 'k', cmd: 'v' }],
    [52, { sc: 47, base: 'v', cmd: '.' }],
  ] as const;
  expect(macLetterKeyOn(() => dvorakQwerty)('v', fallback)).toEqual({ hook: 47, mac: 9 });
  expect(macLetterKeyOn(() => [[52, { sc: 47, base: 'v' }]])('v', fallback)).toEqual({ hook: 52, mac: 47 });
  expect(macLetterKeyOn(() => null)('v', fallback)).toBe(fallback);
});
