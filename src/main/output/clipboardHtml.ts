import { lastUnit } from '#shared/snippet/htmlTail.ts';
import { writtenText } from '#shared/snippet/writtenBlanks.ts';
import { harmlessHtml } from './harmlessHtml.ts';
import { directionOf, withOwnDirections } from './textDirection.ts';
import { asWordProcessorsReadIt } from './wordProcessorHtml.ts';

const BLOCK_INSIDE = /<(?:p|div|ul|ol|li|h[1-6]|blockquote|section|article|table|pre)(?=[\s/>])/i;

/** A single paragraph is pasted as part of the line in which the caret stands. */
export const unwrapSingleParagraph = (html: string): string => {
  const inner = /^<p(?:\s[^>]*)?>([\s\S]*)<\/p>$/i.exec(html.trim())?.[1];
  return inner?.trim() && !BLOCK_INSIDE.test(inner) ? inner : html;
};

/** The text says it all. */
export const isPlainHtml = (html: string): boolean => !unwrapSingleParagraph(html).includes('<');

const OPEN_AT_END = new Set('p div h1 h2 h3 h4 h5 h6 blockquote pre'.split(' '));

/**
 * For the line in which the caret stands: what follows there, or is typed next, belongs to the last paragraph. LibreOffice
 * begins another one behind a paragraph that is closed.
 */
export const joiningLine = (html: string): string => {
  const joined = unwrapSingleParagraph(html);
  let end = joined.length;
  while (end > 0) {
    const { kind, start, tag } = lastUnit(joined, end);
    // An empty line is one by itself.
    if (tag === 'br') return joined;
    if (kind !== 'lineBreak' && !(kind === 'closingTag' && OPEN_AT_END.has(tag))) break;
    end = start;
  }
  return joined.slice(0, end);
};

/**
 * The first of several paragraphs belongs to what stands before the caret, too: browsers built on Firefox would begin a line
 * of its own for it. One with an alignment or direction of its own needs that line.
 */
export const withOpenStart = (html: string): string =>
  html.replace(/^<p(?: dir="ltr")?>([^<]*(?:<(?!\/p>)[^<]*)*)<\/p>(?=<)/i, (paragraph, inner: string) =>
    inner.replace(/<[^>]*>/g, '').trim() ? inner : paragraph,
  );

const BEHIND_LINK = '<span style="white-space:pre-wrap"></span>';

/** In browsers built on Firefox, and in Thunderbird, what is typed behind a link would be part of it. */
export const withOpenLinkEnd = (html: string): string => {
  for (let end = html.length; end > 0; ) {
    const { kind, start, tag } = lastUnit(html, end);
    if (kind !== 'closingTag') break;
    if (tag === 'a') return html.slice(0, end) + BEHIND_LINK + html.slice(end);
    end = start;
  }
  return html;
};

const LAST_BLANK = /(?:&nbsp;|\u00a0)(?=(?:<\/?[a-z][^<>]*>)*(?:<!--EndFragment-->|$))/i;

/** No line would break at the no-break blank with which a text ends, since more is written behind it. */
export const withOrdinaryLastBlank = (html: string): string => html.replace(LAST_BLANK, ' ');

/** HTML as another application wrote it, which it recognises by these signs. */
const FOREIGN = /<meta\s+charset|docs-internal-guid/i;

const fragment = (html: string, isRtl: boolean) =>
  `<html><body${isRtl ? ' dir="rtl"' : ''}><!--StartFragment-->${html}<!--EndFragment--></body></html>`;

/** Applications find the direction of a plain text by themselves, but many only if its lines agree. */
const isWhollyRtl = (text: string) => {
  const directions = new Set(text.split('\n').map(directionOf));
  return directions.has('rtl') && !directions.has('ltr');
};

/** The HTML to put on the clipboard beside a text; nothing when the text says it all. */
export const clipboardHtmlFor = (text: string, snippet: string): string => {
  const html = harmlessHtml(snippet);
  if (!html) return isWhollyRtl(text) ? fragment(writtenText(text), true) : '';
  if (FOREIGN.test(html) || html.startsWith('<html>')) return html;
  const { html: directed, isRtl } = withOwnDirections(asWordProcessorsReadIt(joiningLine(html)));
  return fragment(withOpenLinkEnd(withOpenStart(directed)), isRtl);
};
