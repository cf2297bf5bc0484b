import { decodeHtmlEntities } from '#shared/snippet/htmlToPlainText.ts';

/** Some editors put the indentation of copied code on the clipboard only as HTML. */
const INDENTED_HTML = /&#9;|(?:&nbsp;){4}/;

export const pastedCode = (text: string, html: string): string => {
  const source =
    !text.includes('\t') && INDENTED_HTML.test(html)
      ? decodeHtmlEntities(html.replaceAll('&#9;', '\t').replace(/<[^>]*>/g, ''))
      : text;
  return source.replace(/\r\n?/g, '\n').replace(/^\uFEFF/, '');
};
