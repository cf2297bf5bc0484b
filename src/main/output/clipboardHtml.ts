import { escapeMarkup } from '#shared/snippet/escapeMarkup.ts';
import { replaceTags } from '#shared/snippet/replaceMarkup.ts';
import { harmlessHtml } from './harmlessHtml.ts';

/** One character of Hebrew, Arabic or Syriac script, presentation forms included. */
export const RTL_STRONG_CHAR =
  /[\u0590-\u05FF\u0600-\u06FF\u0700-\u074F\u0750-\u077F\u08A0-\u08FF\uFB1D-\uFB4F\uFB50-\uFDFF\uFE70-\uFEFF]/;

const BLOCK_INSIDE = /<(?:p|div|ul|ol|li|h[1-6]|blockquote|section|article|table|pre)(?=[\s/>])/i;

/** A single paragraph is pasted as part of the line in which the caret stands. */
export const unwrapSingleParagraph = (html: string): string => {
  const inner = /^<p(?:\s[^>]*)?>([\s\S]*)<\/p>$/i.exec(html.trim())?.[1];
  return inner?.trim() && !BLOCK_INSIDE.test(inner) ? inner : html;
};

export const forceRtlOnBlocks = (html: string): string =>
  replaceTags(
    html,
    /<(p|div|h[1-6]|li|ul|ol|blockquote|section|article)(?=[\s/>])([^>]*)>/gi,
    (tag: string, name: string, attributes: string) =>
      /dir=/i.test(attributes) ? tag : `<${name} dir="rtl"${attributes}>`,
  );

/** The editor draws a table's lines by its own styles, which stay behind. */
const withTableLines = (html: string): string =>
  replaceTags(html, /<(table|td|th)(?=[\s/>])([^>]*)>/gi, (tag: string, name: string, attributes: string) => {
    if (/border/i.test(attributes)) return tag;
    const lines =
      name.toLowerCase() === 'table'
        ? 'border-collapse: collapse;'
        : 'border: 1px solid #999; padding: 4px 8px;';
    return / style="/i.test(attributes)
      ? tag.replace(/ style="/i, (start) => `${start}${lines} `)
      : `<${name} style="${lines}"${attributes}>`;
  });

const escapeText = (text: string) => escapeMarkup(text).replaceAll('\n', '<br>');

/** HTML as another application wrote it, which it recognises by these signs. */
const FOREIGN = /<meta\s+charset|docs-internal-guid/i;

const fragment = (html: string, rtl: boolean) =>
  `<html><body${rtl ? ' dir="rtl"' : ''}><!--StartFragment-->${html}<!--EndFragment--></body></html>`;

/** The HTML to put on the clipboard beside a text; nothing when the text says it all. */
export const clipboardHtmlFor = (text: string, snippet: string): string => {
  const html = harmlessHtml(snippet);
  const rtl = RTL_STRONG_CHAR.test(text);
  if (!html) return rtl ? fragment(escapeText(text), true) : '';
  if (FOREIGN.test(html) || html.startsWith('<html>')) return html;
  const inline = withTableLines(unwrapSingleParagraph(html));
  return fragment(rtl ? forceRtlOnBlocks(inline) : inline, rtl);
};
