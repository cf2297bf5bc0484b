/** The service writes English. What it says to its users stands in the texts, and is found there by its English words. */
import english from '#shared/locales/en.json';
import { staticT } from '#shared/translate.ts';
import type { TextIn } from '#shared/translationTable.ts';

type Saying = TextIn<'serverSays'>;

const PLACE = /\{\{(\w+)\}\}/;

const sayings = Object.entries(english.serverSays) as [Saying, string][];
const whole = new Map(sayings.map(([name, words]) => [words, name]));
/** The sentences with a number or a file's name in them. */
const filled = sayings
  .filter(([, words]) => PLACE.test(words))
  .map(([saying, words]) => {
    const [before = '', place = '', after = ''] = words.split(PLACE);
    return { saying, before, place, after };
  });

/** What the texts don't have stays as the service wrote it. */
export const translateServerWords = (locale: string, words: string): string => {
  const name = whole.get(words);
  if (name) return staticT(locale, `serverSays.${name}`);
  for (const { saying, before, place, after } of filled) {
    if (!words.startsWith(before) || !words.endsWith(after)) continue;
    const value = words.slice(before.length, words.length - after.length);
    if (place === 'count' && !/^\d+$/.test(value)) continue;
    return staticT(locale, `serverSays.${saying}`, { [place]: value });
  }
  return words;
};

export const translateAnswer = (body: unknown, locale: string): void => {
  const answer = body as { message?: unknown } | null | undefined;
  if (typeof answer?.message === 'string') answer.message = translateServerWords(locale, answer.message);
};
