import { withEndsOf } from './bareAnswer.ts';

/**
 * Formatted text travels as numbered pieces, "[S0]Hello [/S0]": the window puts the answer's pieces back
 * into the formatting, so they must all come back.
 */
const MARKER = /\[\/?S\d+\]/g;

/** In texts from right to left some models weave direction marks into the markers. */
const withPlainMarkers = (text: string) =>
  /\p{Bidi_Control}/u.test(text)
    ? text.replace(/\[[/S\d\p{Bidi_Control}]+\]/gu, (marker) => marker.replace(/\p{Bidi_Control}/gu, ''))
    : text;

/** Each piece ends at the next closing marker of its number; an opening one without counts for nothing. */
const piecesOf = (marked: string) => {
  const text = withPlainMarkers(marked);
  /** Where the pieces of each number end, the last one first. */
  const ends = new Map<string, number[]>();
  for (const { 1: number = '', index } of text.matchAll(/\[\/S(\d+)\]/g)) {
    const known = ends.get(number);
    if (known) known.push(index);
    else ends.set(number, [index]);
  }
  for (const known of ends.values()) known.reverse();
  const pieces: { index: number; piece: string }[] = [];
  let done = 0;
  for (const { 0: marker, 1: number = '', index } of text.matchAll(/\[S(\d+)\]/g)) {
    const known = index < done ? undefined : ends.get(number);
    if (!known) continue;
    while (known.length && known.at(-1)! < index) known.pop();
    const end = known.pop();
    if (end === undefined) continue;
    pieces.push({ index: Number(number), piece: text.slice(index + marker.length, end) });
    done = end + marker.length + 1;
  }
  return pieces;
};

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

/**
 * The last resort: the text alone. A line break stands only where no blank says that the sentence goes on. Blanks at the
 * start of a line indent it.
 */
export const withoutMarkers = (original: string, answer: string): string => {
  const sources = new Map(piecesOf(original).map(({ index, piece }) => [index, piece]));
  const isBlank = (sign = '') => /\s/.test(sign);
  const goesOn = (before: number, after: number) =>
    isBlank(sources.get(before)?.at(-1)) || isBlank(sources.get(after)?.at(0));
  return answer
    .replace(/\[\/S(\d+)\]\s*\[S(\d+)\]/g, (_, before, after) =>
      goesOn(Number(before), Number(after)) ? ' ' : '\n',
    )
    .replace(MARKER, '')
    .replace(/(?<=\S) {2,}/g, ' ')
    .trim();
};
