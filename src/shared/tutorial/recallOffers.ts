/** Whether what somebody writes is the beginning of a saved text, as the lesson about it decides. */

const FINAL_LETTERS = new Map(
  Object.entries({
    ß: 'ss',
    '\u2019': "'",
    '\u02bc': "'",
    '\u2018': "'",
    '\u02bb': "'",
    '\u06cc': '\u064a',
    '\u0649': '\u064a',
    '\u06a9': '\u0643',
    '\u05da': '\u05db',
    '\u05dd': '\u05de',
    '\u05df': '\u05e0',
    '\u05e3': '\u05e4',
    '\u05e5': '\u05e6',
  }),
);

/** Accents, letter case and the forms that letters take at the end of a word make no difference. */
export const recallFold = (text: string | null | undefined): string =>
  (text ?? '')
    .normalize('NFD')
    .replace(/\p{M}+/gu, '')
    .toLowerCase()
    .replace(/[^ -~]/g, (char) => FINAL_LETTERS.get(char) ?? char)
    .normalize('NFC');

const words = (text: string): string[] =>
  recallFold(text)
    .split(/[^\p{L}\p{N}']+/u)
    .filter(Boolean);

const SHORTEST = 5;
const SHORTEST_OPENING = 9;

export const recallOffers = (typed: string, value: string, name: string): boolean => {
  const text = typed.trim();
  const written = words(text);
  if (written.length < 2 || written.length > 6 || text.length < SHORTEST) return false;

  const head = written.slice(0, -1);
  const last = written.at(-1) ?? '';
  const isLongHead = head.length >= 2 || head.join('').length >= 4;
  const title = words(name);
  const continuesName =
    head.every((word, index) => title[index] === word) && title[head.length]?.startsWith(last);
  if (last.length >= (isLongHead ? 1 : 2) && continuesName) return true;

  if (written.length < 3 || text.length < SHORTEST_OPENING) return false;
  const opening = words(value).slice(0, 12).join(' ');
  return `${opening} `.startsWith(`${written.join(' ')} `);
};
