import { expect, test } from 'vitest';
import { DEFAULT_TUNING, normalizeTuning, presetOf, SUGGEST_PRESETS } from './suggestTuning.ts';

test.each([
  ['nothing', null, DEFAULT_TUNING],
  ['values out of range', { minLetters: 7, recallMinWords: 1.6 }, { minLetters: 3, recallMinWords: 2 }],
  ['a value below the range', { minLetters: 1 }, { minLetters: 3 }],
  ['hidden values that contradict a level', { ...DEFAULT_TUNING, nameStartOnly: false }, DEFAULT_TUNING],
  [
    'a mix, which keeps them',
    { minLetters: 5, nameStartOnly: false },
    { minLetters: 5, nameStartOnly: false },
  ],
  ['four letters', { ...DEFAULT_TUNING, minLetters: 4 }, SUGGEST_PRESETS.quiet],
])('%s', (_what, given, tuning) => {
  expect(normalizeTuning(given)).toMatchObject(tuning);
});

test('a tuning is a level or a mix', () => {
  expect(presetOf({ ...DEFAULT_TUNING, nameStartOnly: false })).toBe('balanced');
  expect(presetOf({ ...SUGGEST_PRESETS.eager, recallMinWords: 4 })).toBeNull();
});
