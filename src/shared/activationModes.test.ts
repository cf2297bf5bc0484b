import { expect, test } from 'vitest';
import {
  getTutorialTrackKey,
  isInlineSteerableCategory,
  normalizeActivationMode,
  normalizeInlineExpansionStyle,
} from './activationModes.ts';

test.each([
  ['hotkey', 'hotkey'],
  ['inline', 'inline'],
  ['trigger-based', 'hotkey'],
  ['as-you-type-based', 'inline'],
  ['HOTKEY', 'inline'],
  ['constructor', 'inline'],
  ['', 'inline'],
  [undefined, 'inline'],
])('mode %j reads as %s', (value, mode) => {
  expect(normalizeActivationMode(value)).toBe(mode);
  expect(getTutorialTrackKey(value)).toBe(mode);
});

test('only the exact style name waits for a delimiter', () => {
  expect(normalizeInlineExpansionStyle('delimiter')).toBe('delimiter');
  expect(normalizeInlineExpansionStyle('Delimiter')).toBe('instant');
});

test('composing scripts are steered to the hotkey, unknown and CJK ones are not', () => {
  expect(isInlineSteerableCategory('thai')).toBe(false);
  for (const category of ['cyrillic', 'cjk', 'other', null]) {
    expect(isInlineSteerableCategory(category)).toBe(true);
  }
});
