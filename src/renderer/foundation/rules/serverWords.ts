/** The service writes English. What it says to its users stands in the texts, and is found there by its English words. */
import english from '#shared/locales/en.json';
import { escapeRegExp } from '#shared/text.ts';
import { staticT } from '#shared/translate.ts';
import type { TextIn } from '#shared/translationTable.ts';

type Saying = TextIn<'serverSays'>;

const PLACE = /\{\{(\w+)\}\}/;
const NUMBERS = ['count', 'min', 'max'];

const sayings = Object.entries(english.serverSays) as [Saying, string][];
const whole = new Map(sayings.map(([name, words]) => [words, name]));

/** The sentence with room for what the service puts into it. */
const patternOf = (words: string) =>
  words
    .split(PLACE)
    .map((part, index) => {
      if (index % 2 === 0) return escapeRegExp(part);
      return `(?<${part}>${NUMBERS.includes(part) ? '\\d[\\d,]*' : '.+'})`;
    })
    .join('');
const filled = sayings
  .filter(([, words]) => PLACE.test(words))
  .map(([saying, words]) => ({ saying, pattern: new RegExp(`^${patternOf(words)}$`, 's') }));

/** What the texts don't have stays as the service wrote it. */
export const translateServerWords = (locale: string, words: string): string => {
  const name = whole.get(words);
  if (name) return staticT(locale, `serverSays.${name}`);
  for (const { saying, pattern } of filled) {
    const found = pattern.exec(words)?.groups;
    if (!found) continue;
    const filledIn = ([place, value]: [string, string]) => [
      place,
      NUMBERS.includes(place)
        ? Number(value.replaceAll(',', '')).toLocaleString(locale)
        : // A sentence may name the field that it is about.
          translateServerWords(locale, value),
    ];
    return staticT(locale, `serverSays.${saying}`, Object.fromEntries(Object.entries(found).map(filledIn)));
  }
  return words;
};

export const translateAnswer = (body: unknown, locale: string): void => {
  const answer = body as { message?: unknown } | null | undefined;
  if (typeof answer?.message === 'string') answer.message = translateServerWords(locale, answer.message);
};
