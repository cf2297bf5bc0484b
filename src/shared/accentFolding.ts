/** Accents and look-alike letters fold away, so that a trigger answers to its plain spelling. */
import { codePoints } from './text.ts';

/** Letters that no decomposition turns into their base letter. */
export const LETTER_FOLDS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    i: 'ı',
    l: 'ł',
    o: 'ø',
    d: 'đð',
    h: 'ħ',
    t: 'ŧ',
    e: 'ə',
    и: 'і',
    г: 'ґғ',
    к: 'қ',
    н: 'ң',
    у: 'үұ',
    о: 'ө',
    а: 'ә',
    х: 'һҳ',
    ч: 'ҷ',
    ж: 'җ',
    з: 'ҙ',
    с: 'ҫ',
    σ: 'ς',
    ا: 'أإآ',
    ه: 'ةہ',
    ي: 'ىی',
    ك: 'ک',
    כ: 'ך',
    מ: 'ם',
    נ: 'ן',
    פ: 'ף',
    צ: 'ץ',
  }).flatMap(([base, letters]) => codePoints(letters).map((letter) => [letter, base] as const)),
);

const ACCENTS = /[\u0300-\u036f]/g;

export const isAscii = (text: string): boolean => /^[\0-\x7f]*$/.test(text);

/** The text without its combining accents, decomposed. */
export const stripAccents = (text: string): string =>
  isAscii(text) ? text : text.normalize('NFD').replace(ACCENTS, '');

const foldLetter = (char: string): string => {
  const base = LETTER_FOLDS.get(char.toLowerCase());
  if (base === undefined) return char;
  return char === char.toLowerCase() ? base : base.toUpperCase();
};

/**
 * Without accents, in the same case. Composed again at the end: a Hangul syllable stays one character, since
 * matches are measured in characters of the text as typed.
 */
export const bareFold = (text: string): string => {
  if (isAscii(text)) return text;
  const letters = codePoints(stripAccents(codePoints(text).map(foldLetter).join('')));
  return letters.map(foldLetter).join('').normalize('NFC');
};

const folded = new Map<string, string>();

/** One character in lower case without its accent; a lone accent folds to nothing. */
export const foldCodePoint = (char: string): string => {
  const known = folded.get(char);
  if (known !== undefined) return known;
  const answer = bareFold(char.toLowerCase());
  folded.set(char, answer);
  return answer;
};

export const accentFold = (text: string): string => text.replace(/[^\0-\x7f]/gu, foldCodePoint).toLowerCase();

const TWO_LETTERS: Record<string, string> = { ß: 'ss', æ: 'ae', œ: 'oe' };

/** What a search compares: unlike a trigger, it may fold one letter to two. */
export const searchFold = (text: string): string =>
  isAscii(text) ? text.toLowerCase() : accentFold(text).replace(/[ßæœ]/g, (letter) => TWO_LETTERS[letter]!);
