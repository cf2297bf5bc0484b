/** The service writes English. What it says to its users stands in the texts, and is found there by its English words. */

import english from '#shared/locales/en.json';
import { staticT } from '#shared/translate.ts';
import type { TextIn } from '#shared/translationTable.ts';

type Saying = TextIn<'serverSays'>;

const COUNT = '{{count}}';

const sayings = Object.entries(english.serverSays) as [Saying, string][];
const whole = new Map(sayings.map(([name, words]) => [words, name]));
const counted = sayings.filter(([, words]) => words.includes(COUNT));

/** What the texts don't have stays as the service wrote it. */
export const translateServerWords = (locale: string, words: string): string => {
  const name = whole.get(words);
  if (name) return staticT(locale, `serverSays.${name}`);
  for (const [saying, text] of counted) {
    const [before = '', after = ''] = text.split(COUNT);
    if (!words.startsWith(before) || !words.endsWith(after)) continue;
    const count = words.slice(before.length, words.length - after.length);
    if (/^\d+$/.test(count)) return staticT(locale, `serverSays.${saying}`, { count });
  }
  return words;
};

export const translateAnswer = (body: unknown, locale: string): void => {
  const answer = body as { message?: unknown } | null | undefined;
  if (typeof answer?.message === 'string') answer.message = translateServerWords(locale, answer.message);
};
