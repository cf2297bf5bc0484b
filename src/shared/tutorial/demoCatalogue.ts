/** Chooses the word that a lesson teaches, by the keyboard in use and the language of the program. */
import type { InputLanguageCategory } from '../records.ts';
import { codePoints } from '../text.ts';
import {
  ARABIC_DEMO,
  BLOCK_DEMOS,
  CYRILLIC_DEMO,
  DEVANAGARI_DEMO,
  type DemoSpec,
  HEBREW_DEMO,
  LANGUAGE_DEMOS,
  LATIN_DEMO,
  RECALL_DEMOS,
  type RecallDemo,
  SCRIPT_DEMOS,
} from './demoTable.ts';

export type { DemoSpec, RecallDemo } from './demoTable.ts';

type Category = InputLanguageCategory | null | undefined;
export type DemoVariant = 'romanized' | 'native';

/** Letters of the active keyboard, where its script has no category of its own. */
let noInlineSample: string | null = null;

export const setNoInlineSample = (sample: unknown): void => {
  noInlineSample = typeof sample === 'string' && codePoints(sample).length >= 2 ? sample : null;
};

export const noInlineDemoFor = (sample: string | null = noInlineSample): DemoSpec | null => {
  const first = sample?.codePointAt(0);
  if (!sample || first === undefined) return null;
  const block = BLOCK_DEMOS.find(({ from, to }) => first >= from && first <= to);
  return block?.demo ?? { key: sample, value: LATIN_DEMO.value };
};

export const demoSpecForCategory = (category: Category): DemoSpec => {
  const own = category === 'no-inline' ? noInlineDemoFor() : category && SCRIPT_DEMOS.get(category);
  return own || LATIN_DEMO;
};

/** These share their script with languages that have a word of their own in it. */
const SHARED_SCRIPTS = new Map<Category, { letters: RegExp; fallback: DemoSpec }>([
  ['cyrillic', { letters: /[\u0400-\u04ff]/, fallback: CYRILLIC_DEMO }],
  ['devanagari', { letters: /[\u0900-\u097f]/, fallback: DEVANAGARI_DEMO }],
]);

/** The language is the program's, or that of a Chinese, Japanese or Korean keyboard. */
export const resolveDemoSpec = (
  category: Category,
  language: string | null | undefined,
  { variant }: { variant?: DemoVariant } = {},
): DemoSpec => {
  const entry = LANGUAGE_DEMOS.get(language ?? '');
  if (!entry) return demoSpecForCategory(category);
  if (category === 'arabic') return ARABIC_DEMO;
  if (category === 'hebrew') return HEBREW_DEMO;
  const { key, value, native } = entry;
  const shared = SHARED_SCRIPTS.get(category);
  if (shared) return native && shared.letters.test(native.key) ? native : shared.fallback;
  if (category && (SCRIPT_DEMOS.has(category) || (category === 'no-inline' && noInlineDemoFor())))
    return demoSpecForCategory(category);
  const wantsNative = category === 'cjk' ? variant !== 'romanized' : variant === 'native';
  return native && wantsNative ? native : { key, value };
};

export const demoVariantsFor = (language: string): Record<DemoVariant, DemoSpec> | null => {
  const entry = LANGUAGE_DEMOS.get(language);
  return entry?.native ? { romanized: { key: entry.key, value: entry.value }, native: entry.native } : null;
};

const RECALL_SCRIPTS: readonly Category[] = ['cyrillic', 'arabic', 'hebrew', 'greek'];

export const recallDemoFor = (category: Category, language: string | null | undefined): RecallDemo | null => {
  if (RECALL_SCRIPTS.includes(category)) return RECALL_DEMOS.get(category!) ?? null;
  const isOtherScript =
    category && (SCRIPT_DEMOS.has(category) || ['cjk', 'no-inline', 'vietnamese'].includes(category));
  if (isOtherScript) return null;
  return RECALL_DEMOS.get(language ?? '') ?? RECALL_DEMOS.get('en') ?? null;
};
