import { lastUnit } from './htmlTail.ts';

/** Punctuation that may end a trigger; it then follows the snippet. */
export type ExpansionPunctuation = ',' | '.';

export const isExpansionPunctuation = (character: unknown): character is ExpansionPunctuation =>
  character === ',' || character === '.';

export const normalizeExpansionPunctuation = (value: unknown): ExpansionPunctuation | null =>
  isExpansionPunctuation(value) ? value : null;

export const appendExpansionPunctuation = (text: string, punctuation: ExpansionPunctuation | null): string =>
  punctuation ? text.trimEnd() + punctuation : text;

const BLOCK_TAGS = new Set(
  'p div li h1 h2 h3 h4 h5 h6 blockquote section article header footer tr td th br'.split(' '),
);

/** Splits after the last visible content. `pastBlocks` looks for it before empty last paragraphs too. */
const splitAfterContent = (html: string, pastBlocks: boolean): { head: string; tail: string } => {
  const tail: string[] = [];
  let end = html.length;
  while (end > 0) {
    // A narrow no-break space, as French typography sets it before punctuation.
    const narrowSpace = html[end - 1] === '\u202f';
    const { kind, start, tag } = lastUnit(html, end);
    const dropped = narrowSpace || kind === 'space' || kind === 'tab';
    const kept =
      kind === 'lineBreak' ||
      kind === 'closingTag' ||
      kind === 'inlineTag' ||
      (pastBlocks && kind === 'otherTag' && BLOCK_TAGS.has(tag));
    if (!dropped && !kept) break;
    if (kept) tail.push(html.slice(start, end));
    end = start;
  }
  return { head: html.slice(0, end), tail: tail.reverse().join('') };
};

export const appendExpansionPunctuationHtml = (
  html: string,
  punctuation: ExpansionPunctuation | null,
): string => {
  if (!punctuation) return html;
  let { head, tail } = splitAfterContent(html, true);
  if (!head) ({ head, tail } = splitAfterContent(html, false));
  return head + punctuation + tail;
};
