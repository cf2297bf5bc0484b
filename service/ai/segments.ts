import { withEndsOf } from './bareAnswer.ts';

/**
 * Formatted text travels as numbered pieces, "[S0]Hello [/S0]": the window puts the answer's pieces back
 * into the formatting, so they must all come back.
 */
const PAIR = /\[S(\d+)\]([\s\S]*?)\[\/S\1\]/g;
const MARKER = /\[\/?S\d+\]/g;

/** In texts from right to left some models weave direction marks into the markers. */
const withPlainMarkers = (text: string) =>
  text.replace(/\[[/S\d\p{Bidi_Control}]+\]/gu, (marker) => marker.replace(/\p{Bidi_Control}/gu, ''));

const piecesOf = (text: string) =>
  Array.from(withPlainMarkers(text).matchAll(PAIR), ([, index, piece = '']) => ({
    index: Number(index),
    piece,
  }));

const line = (index: number, piece: string) => `[S${index}]${piece}[/S${index}]`;

export const textOfSegments = (text: string): string =>
  piecesOf(text)
    .map(({ piece }) => piece)
    .join('');

/**
 * The answer's pieces with the blanks of the original around them, which models drop: "Hello" and a bold
 * "world" would grow together. Nothing when a piece is missing, doubled or foreign.
 */
export const answeredSegments = (original: string, answer: string): string | undefined => {
  const sources = piecesOf(original);
  const answers = piecesOf(answer);
  const byIndex = new Map(answers.map(({ index, piece }) => [index, piece]));
  const isWhole =
    byIndex.size === answers.length &&
    sources.every(({ index, piece }) => byIndex.has(index) || !piece.trim()) &&
    answers.every(({ index, piece }) => index < sources.length && !MARKER_TEST.test(piece));
  if (!isWhole) return undefined;
  return sources
    .map(({ index, piece }) =>
      line(index, piece.trim() ? withEndsOf(piece, byIndex.get(index) ?? '') : piece),
    )
    .join('\n');
};

const MARKER_TEST = /\[\/?S\d+\]/;

/** The last resort: the text alone. A line break stands only where no blank says that the sentence goes on. */
export const withoutMarkers = (original: string, answer: string): string => {
  const sources = new Map(piecesOf(original).map(({ index, piece }) => [index, piece]));
  const goesOn = (before: number, after: number) =>
    /\s$/.test(sources.get(before) ?? '') || /^\s/.test(sources.get(after) ?? '');
  return answer
    .replace(/\[\/S(\d+)\]\s*\[S(\d+)\]/g, (_, before, after) =>
      goesOn(Number(before), Number(after)) ? ' ' : '\n',
    )
    .replace(MARKER, '')
    .replace(/ {2,}/g, ' ')
    .trim();
};
