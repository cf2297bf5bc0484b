/** How eager the suggestions are: three levels, or a mix of the user's own. */
import type { SuggestFlags } from '#shared/records.ts';

export type SuggestTuning = SuggestFlags['tuning'];

export const SUGGEST_LEVEL = { QUIET: 'quiet', BALANCED: 'balanced', EAGER: 'eager' } as const;
export type SuggestLevel = (typeof SUGGEST_LEVEL)[keyof typeof SUGGEST_LEVEL];
export const DEFAULT_SUGGEST_LEVEL: SuggestLevel = 'balanced';

export const MIN_LETTERS_RANGE: readonly number[] = [2, 3, 4, 5];
export const RECALL_WORDS_RANGE: readonly number[] = [2, 3, 4];

export const SUGGEST_PRESETS: Readonly<Record<SuggestLevel, Readonly<SuggestTuning>>> = {
  quiet: { minLetters: 4, matchContent: false, recallMinWords: 4, nameStartOnly: true, symbolExempt: false },
  balanced: {
    minLetters: 3,
    matchContent: false,
    recallMinWords: 4,
    nameStartOnly: true,
    symbolExempt: true,
  },
  eager: { minLetters: 2, matchContent: true, recallMinWords: 2, nameStartOnly: false, symbolExempt: true },
};
export const DEFAULT_TUNING = SUGGEST_PRESETS[DEFAULT_SUGGEST_LEVEL];

export const SUGGEST_LEVELS = Object.keys(SUGGEST_PRESETS) as SuggestLevel[];

const oneOf = (allowed: readonly number[], value: unknown, fallback: number): number => {
  const number = Math.round(Number(value));
  return allowed.includes(number) ? number : fallback;
};

/** What the user can't see follows the level whose visible values are the same. */
export const normalizeTuning = (value: unknown): SuggestTuning => {
  if (!value || typeof value !== 'object') return { ...DEFAULT_TUNING };
  const given = value as Partial<Record<keyof SuggestTuning, unknown>>;
  const visible = {
    minLetters: oneOf(MIN_LETTERS_RANGE, given.minLetters, DEFAULT_TUNING.minLetters),
    matchContent: given.matchContent === true,
    recallMinWords: oneOf(RECALL_WORDS_RANGE, given.recallMinWords, DEFAULT_TUNING.recallMinWords),
  };
  const preset = Object.values(SUGGEST_PRESETS).find(
    ({ minLetters, matchContent, recallMinWords }) =>
      minLetters === visible.minLetters &&
      matchContent === visible.matchContent &&
      recallMinWords === visible.recallMinWords,
  );
  if (preset) return { ...preset };
  return {
    ...visible,
    nameStartOnly: given.nameStartOnly !== false,
    symbolExempt: given.symbolExempt !== false,
  };
};

export const sameTuning = (one: SuggestTuning, other: SuggestTuning): boolean =>
  (Object.keys(DEFAULT_TUNING) as (keyof SuggestTuning)[]).every((field) => one[field] === other[field]);

/** The level that this tuning is; null for a mix of the user's own. */
export const presetOf = (value: unknown): SuggestLevel | null => {
  const tuning = normalizeTuning(value);
  return SUGGEST_LEVELS.find((level) => sameTuning(SUGGEST_PRESETS[level], tuning)) ?? null;
};
