import { lastUnit } from './htmlTail.ts';
import { replaceTags } from './replaceMarkup.ts';

/** Spaces at the end of a snippet are typed on purpose, but rich-text handling drops them. */
export interface TrailingSpaceAnalysis {
  /** 0 also when spaces and line breaks stand mixed, as in indented HTML. */
  count: number;
  /** The text with its spaces written as "&nbsp;". */
  html: string;
}

const BLOCK_TAGS =
  /<(?:p|div|li|h[1-6]|br|tr|td|th|blockquote|pre|section|article|header|footer)(?=[\s/>])[^>]*>/gi;

const lastBlockHasText = (html: string): boolean => {
  let blockStart = 0;
  const tags = html.slice(0, html.lastIndexOf('>') + 1).matchAll(BLOCK_TAGS);
  for (const tag of tags) blockStart = tag.index + tag[0].length;
  const text = replaceTags(html.slice(blockStart), /<[^>]*>/g, '').replace(/&nbsp;|&#160;|&#xa0;/gi, ' ');
  return /\S/.test(text);
};

export const analyzeTrailingSpaces = (html: string): TrailingSpaceAnalysis => {
  const unchanged = { count: 0, html };
  const tail: string[] = [];
  let count = 0;
  let end = html.length;
  let previous: 'space' | 'lineBreak' | null = null;

  while (end > 0) {
    const unit = lastUnit(html, end);
    if (unit.kind === 'space') {
      if (previous === 'lineBreak') return unchanged;
      previous = 'space';
      count += 1;
      tail.push('&nbsp;');
    } else if (unit.kind === 'lineBreak' || unit.kind === 'tab') {
      if (previous === 'space') return unchanged;
      previous = 'lineBreak';
      tail.push(html.slice(unit.start, end));
    } else if (unit.kind === 'closingTag' || unit.kind === 'inlineTag') {
      previous = null;
      tail.push(html.slice(unit.start, end));
    } else {
      break;
    }
    end = unit.start;
  }

  const head = html.slice(0, end);
  if (count === 0 || !lastBlockHasText(head)) return unchanged;
  return { count, html: head + tail.reverse().join('') };
};

export const withTrailingSpaces = (text: string, count: number): string =>
  count > 0 ? text.trimEnd() + ' '.repeat(count) : text;

export const protectTrailingSpaces = <T>(value: T): T | string =>
  typeof value === 'string' ? analyzeTrailingSpaces(value).html : value;

export const sameSnippetHtml = (one: unknown, other: unknown): boolean =>
  protectTrailingSpaces(one) === protectTrailingSpaces(other);
