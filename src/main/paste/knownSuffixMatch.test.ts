import { expect, test } from 'vitest';
import { knownSuffixMatch, trailingBlanks } from './knownSuffixMatch.ts';
import { DEFAULT_PROFILE, profileFor } from './scriptProfile.ts';

test.each([
  ['ราคาsig', ['ig', 'sig', 'x'], { key: 'sig', typed: 'sig' }],
  ['היSIG', ['sig'], { key: 'sig', typed: 'SIG' }],
  ['aSIG', ['sig', 'SIG'], { key: 'SIG', typed: 'SIG' }],
  ['cafe\u0301', ['caf\u00e9'], { key: 'caf\u00e9', typed: 'caf\u00e9' }],
  ['cafe', ['caf\u00e9', ''], null],
  ['ig', ['sig'], null],
])('%j ends with one of %j', (text, keys, match) => {
  expect(knownSuffixMatch(text, keys)).toEqual(match);
});

test('blanks at the end are counted, whatever their width', () => {
  expect(['abc  \u3000', 'abc', ' a'].map(trailingBlanks)).toEqual(['  \u3000', '', '']);
});

test('each family of scripts has its way with triggers', () => {
  expect(profileFor('hebrew')).toEqual({
    hotkeyCapture: 'suffix',
    reselect: 'rtl-shrink',
  });
  expect(profileFor('thai').reselect).toBe('ltr-shrink');
  expect(['cyrillic', null, 'constructor'].map(profileFor)).toEqual(Array(3).fill(DEFAULT_PROFILE));
});
