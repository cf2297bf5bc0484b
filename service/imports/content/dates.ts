/** Dates that other programs write in patterns become the date placeholders that this one has. */
import { NoCounterpart, type Part, type Token } from './parts.ts';

/** One piece of a pattern: a letter for what it shows, or a text between. */
type Piece = 'Y' | 'M' | 'MMM' | 'MMMM' | 'D' | 'W' | 'H' | 'm' | 's' | 'p' | { text: string };

const STRFTIME: Record<string, string> = {
  Y: 'Y',
  y: 'Y',
  m: 'M',
  b: 'MMM',
  h: 'MMM',
  B: 'MMMM',
  d: 'D',
  e: 'D',
  A: 'W',
  a: 'W',
  H: 'H',
  I: 'H',
  k: 'H',
  l: 'H',
  M: 'm',
  S: 's',
  p: 'p',
  P: 'p',
};

/** Patterns that stand for several others. */
const SHORTHANDS: Record<string, string> = {
  '%F': '%Y-%m-%d',
  '%D': '%m/%d/%y',
  '%x': '%m/%d/%y',
  '%v': '%e-%b-%Y',
  '%T': '%H:%M:%S',
  '%R': '%H:%M',
  '%X': '%H:%M:%S',
  '%c': '%a %b %e %H:%M:%S %Y',
};

/** "%Y-%m-%d", as Unix writes dates. */
const strftimePieces = (pattern: string): Piece[] =>
  [
    ...pattern
      .replace(/%[FDxvTRXc]/g, (shorthand) => SHORTHANDS[shorthand]!)
      .matchAll(/%[-_0^#1]?([a-z%])|([^%]+|%)/gi),
  ].map(([all, letter, text]) => {
    if (text !== undefined) return { text };
    if (letter === '%') return { text: '%' };
    const piece = STRFTIME[letter!];
    if (!piece) throw new NoCounterpart(all);
    return piece as Piece;
  });

const LETTERS: Record<string, Piece> = {
  y: 'Y',
  Y: 'Y',
  D: 'D',
  E: 'W',
  H: 'H',
  h: 'H',
  m: 'm',
  s: 's',
  a: 'p',
  A: 'p',
};

/** "YYYY-MM-DD" and "yyyy-MM-dd": the same letters in all of these languages, but for the case. */
const letterPieces = (pattern: string): Piece[] =>
  [
    ...pattern.matchAll(
      /\[([^\]]{0,99})\]|'([^']{0,99})'|([yY]+|M+o?|D+o?|d+|E+|[Hh]+|m+|s+|[aA])|([^a-zA-Z['\]]+|[\s\S])/g,
    ),
  ].map(([, brackets, quotes, letters, text]) => {
    if (!letters) return { text: brackets ?? quotes ?? text ?? '' };
    if (letters.startsWith('M')) return letters.length > 3 ? 'MMMM' : letters.length === 3 ? 'MMM' : 'M';
    // "dddd" is the name of the day in one language, "dd" its number in the other.
    if (letters.startsWith('d')) return letters.length > 2 ? 'W' : 'D';
    return LETTERS[letters[0]!]!;
  });

const DAYS: Record<number, Token> = { 0: 'today', 1: 'tomorrow', 7: 'date-plus-7', 30: 'date-plus-30' };

const isText = (piece: Piece | undefined): piece is { text: string } => typeof piece === 'object';

/** The pattern with one sign for each piece, such as "D.M.Y". */
const shapeOf = (pieces: readonly Piece[]) =>
  pieces.map((piece) => (isText(piece) ? piece.text : piece)).join('');

const dateToken = (pieces: readonly Piece[], pattern: string, days: number): Part => {
  const has = (...wanted: Piece[]) => wanted.some((piece) => pieces.includes(piece));
  const shape = shapeOf(pieces);
  const token = DAYS[days];
  if (shape === 'p') return { token: 'am-pm' };
  // The only form with a time that has the same order everywhere.
  if (days === 0 && /^D\/M\/Y,? H:m:s$/.test(shape)) return { token: 'time-date-24h' };
  if (!token || !has('Y') || !has('D') || !has('M', 'MMM', 'MMMM') || has('H', 'm', 's'))
    throw new NoCounterpart(days ? `${pattern} ${days > 0 ? '+' : ''}${days}` : pattern);
  if (has('W')) return { token, format: 'full' };
  if (has('MMMM')) return { token, format: 'long' };
  if (has('MMM')) return { token, format: 'medium' };
  if (shape === 'Y-M-D') return { token, format: 'iso' };
  // "20261223" is part of a name or a number: a date as people write it would break it.
  if (!/^[YMD]\W+[YMD]\W+[YMD]$/.test(shape)) throw new NoCounterpart(pattern);
  return { token };
};

/** What stands before and after the date itself stays text. */
const dateParts = (pieces: Piece[], pattern: string, days: number): Part[] => {
  const start = pieces.findIndex((piece) => !isText(piece));
  if (start < 0) throw new NoCounterpart(pattern);
  const end = pieces.findLastIndex((piece) => !isText(piece)) + 1;
  return [
    shapeOf(pieces.slice(0, start)),
    dateToken(pieces.slice(start, end), pattern, days),
    shapeOf(pieces.slice(end)),
  ];
};

export const strftimeDate = (pattern: string, days = 0): Part[] =>
  days === 0 && /^(%c|%x,? %X)$/.test(pattern)
    ? [{ token: 'date-time' }]
    : dateParts(strftimePieces(pattern), pattern, days);

export const letterDate = (pattern: string, days = 0): Part[] =>
  dateParts(letterPieces(pattern), pattern, days);
