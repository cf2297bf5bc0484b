import type { DeadKeyOptions, DeadKeyOutcome } from '#main/matcher/matcherDeps.ts';
import { codePoints, nfc } from '#shared/text.ts';

/** Combining marks, and the accents that stand alone for them. */
const MARKS = '\u0300\u0301\u0302\u0303\u0304\u0306\u0307\u0308\u030a\u030b\u030c\u0327\u0328';
const ACCENTS = '`´^~¯˘˙¨°˝ˇ¸˛';

const COMBINING_TO_SPACING = new Map([...MARKS].map((mark, index) => [mark, ACCENTS[index]!]));
const SPACING_TO_COMBINING = new Map([
  ...[...ACCENTS].map((accent, index) => [accent, MARKS[index]!] as const),
  ['ˆ', '\u0302'],
  ['˜', '\u0303'],
  ["'", '\u0301'],
  ['"', '\u0308'],
  ['΄', '\u0301'],
  ['΅', '\u0308\u0301'],
]);

const QUOTE_LETTERS = new Map([
  ["'", 'aeiouyc'],
  ['"', 'aeiouy'],
]);

/** What text fields on Linux show when the space bar follows these. */
const QUOTES = new Map([
  ['´', "'"],
  ['¨', '"'],
]);

/** The combining mark of an accent that stands alone or is a mark already; null when it has none. */
export const combiningMarkOf = (accent: string): string | null =>
  SPACING_TO_COMBINING.get(accent) ?? (/^[\u0300-\u036f]$/.test(accent) ? accent : null);

const spacingAccentOf = (accent: string): string | null =>
  COMBINING_TO_SPACING.get(accent) ?? (SPACING_TO_COMBINING.has(accent) ? accent : null);

const RESET = { kind: 'reset' } as const;
const append = (text: string) => ({ kind: 'append', text }) as const;

/** An accented letter counts as its plain letter: triggers are found without their accents too. */
export const resolveDeadKeyOutcome = (
  accent: string | null,
  char: string,
  options: DeadKeyOptions,
): DeadKeyOutcome => {
  if (!accent) return char === ' ' && options.spaceAfterUnknownDeadIsAccent ? RESET : append(char);
  const alone = spacingAccentOf(accent);
  if (char === ' ') {
    const shown = (options.spaceMakesQuotes && QUOTES.get(accent)) || alone;
    return shown ? append(shown) : RESET;
  }

  const quoteLetters = options.asciiQuoteDeadKeys && QUOTE_LETTERS.get(accent);
  if (quoteLetters && codePoints(char).length === 1) {
    return append(quoteLetters.includes(char.toLowerCase()) ? char : accent + char);
  }
  const mark = combiningMarkOf(accent);
  if (mark && codePoints(nfc(char + mark)).length === 1) return append(char);
  if (options.nonComposingIsUnknown) return RESET;
  return alone ? append(alone + char) : RESET;
};

/** What text fields on Linux show for a letter or a blank after a dead key; null where it can't be told. */
export const shownAfterDeadKey = (accent: string | null, char: string): string | null => {
  const alone = accent && spacingAccentOf(accent);
  if (!accent || !alone || !/^[\p{L} ]$/u.test(char)) return null;
  if (char === ' ') return QUOTES.get(alone) ?? alone;
  const composed = nfc(char + combiningMarkOf(accent));
  return codePoints(composed).length === 1 ? composed : alone + char;
};
