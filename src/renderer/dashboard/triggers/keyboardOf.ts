import { isInlineSteerableCategory } from '#shared/activationModes.ts';
import type { ExpansionReadinessSnapshot } from '#shared/records.ts';
import type { Keyboard } from './ActivationModeSwitch.tsx';

const RIGHT_TO_LEFT = ['arabic', 'hebrew'];

/** What a greeting's abbreviation may look like, by the keyboard's script, else by the language of the program. */
const DEMO_WORDS = new Map([
  ...Object.entries({ cyrillic: 'вода', greek: 'γεια' }),
  ...Object.entries({ ro: 'salut', fr: 'bjr', de: 'moin', es: 'hola', it: 'ciao', pt: 'oi', ru: 'privet' }),
  ...Object.entries({ hi: 'namaste', zh: 'nihao', ja: 'konnichiwa', ko: 'annyeong' }),
]);

/** What the screen needs to know of the active keyboard. */
export const keyboardOf = (
  {
    category,
    cjkLanguage,
    canType,
    prefix,
  }: Pick<ExpansionReadinessSnapshot, 'category' | 'cjkLanguage' | 'canType' | 'prefix'>,
  language = 'en',
): Keyboard => {
  const inputMethod = cjkLanguage !== null;
  return {
    inputMethod,
    // A trigger without a sign still works, unless this keyboard has none of the account's.
    inlineUnavailable: inputMethod || !isInlineSteerableCategory(category) || canType === false,
    rightToLeft: category !== null && RIGHT_TO_LEFT.includes(category),
    prefix: prefix ?? '',
    demoWord: DEMO_WORDS.get(category ?? '') ?? DEMO_WORDS.get(language) ?? 'hello',
  };
};
