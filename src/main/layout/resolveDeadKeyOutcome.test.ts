import { expect, test } from 'vitest';
import { resolveDeadKeyOutcome } from './resolveDeadKeyOutcome.ts';

test.each([
  // accent, character, options, what the text gets (null: can't be told)
  ['´', 'e', {}, 'e'],
  ['\u0301', 'e', {}, 'e'],
  ['´', 't', {}, '´t'],
  ['´', ' ', {}, '´'],
  ["'", ' ', {}, "'"],
  ['´', ' ', { spaceMakesQuotes: true }, "'"],
  ['¨', ' ', { spaceMakesQuotes: true }, '"'],
  ['´', 't', { spaceMakesQuotes: true }, '´t'],
  ['\u0323', 'a', {}, 'a'],
  ['\u0323', ' ', {}, null],
  ['΅', 'ι', {}, 'ι'],
  ["'", 'e', { asciiQuoteDeadKeys: true }, 'e'],
  ["'", 'C', { asciiQuoteDeadKeys: true }, 'C'],
  ["'", 't', { asciiQuoteDeadKeys: true }, "'t"],
  ['"', 'c', { asciiQuoteDeadKeys: true }, '"c'],
  [null, ' ', { spaceAfterUnknownDeadIsAccent: true }, null],
  [null, ' ', {}, ' '],
  [null, 'e', { spaceAfterUnknownDeadIsAccent: true }, 'e'],
  ['´', 't', { nonComposingIsUnknown: true }, null],
  ['´', 'e', { nonComposingIsUnknown: true }, 'e'],
] as const)('%s, then "%s" %o', (accent, char, options, text) => {
  expect(resolveDeadKeyOutcome(accent, char, options)).toEqual(
    text === null ? { kind: 'reset' } : { kind: 'append', text },
  );
});
