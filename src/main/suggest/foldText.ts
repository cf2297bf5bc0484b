/** Texts as suggestions compare them: without case, accents and other differences that nobody types on purpose. */
import { isAscii } from '#shared/accentFolding.ts';

const BREVE_LETTERS: Record<string, string> = { и: 'й', И: 'Й', у: 'ў', У: 'Ў' };

const REPLACEMENTS: Record<string, string> = {
  ß: 'ss',
  '\u2019': "'",
  '\u02bc': "'",
  '\u2018': "'",
  '\u02bb': "'",
  '\u0640': '',
  ı: 'i',
  '\u06cc': '\u064a',
  '\u0649': '\u064a',
  '\u06a9': '\u0643',
  ך: 'כ',
  ם: 'מ',
  ן: 'נ',
  ף: 'פ',
  ץ: 'צ',
  œ: 'oe',
  æ: 'ae',
  ø: 'o',
  ł: 'l',
  đ: 'd',
};
const REPLACED = new RegExp(`[${Object.keys(REPLACEMENTS).join('')}]`, 'g');

export const foldText = (text: string): string => {
  if (isAscii(text)) return text.toLowerCase();
  return text
    .normalize('NFD')
    .replace(/[иИуУ]\u0306/g, (letter) => BREVE_LETTERS[letter.charAt(0)] ?? letter)
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(REPLACED, (char) => REPLACEMENTS[char] ?? char)
    .normalize('NFC');
};

const WORDS = /[\p{L}\p{N}']+/gu;

/** The words of a text, folded. */
export const foldedWords = (text: string): string[] => foldText(text).match(WORDS) ?? [];

export const isWordCharacter = (char: string): boolean => /^[\p{L}\p{N}']$/u.test(char);
