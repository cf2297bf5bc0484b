import { replaceTags } from '#shared/snippet/replaceMarkup.ts';

/**
 * The editor draws a table's lines by its own styles, which stay behind. LibreOffice measures the columns by the table's
 * own padding, and breaks words where that is missing.
 */
const withTableLines = (html: string): string =>
  replaceTags(html, /<(table|td|th)(?=[\s/>])([^>]*)>/gi, (tag: string, name: string, attributes: string) => {
    if (/border/i.test(attributes)) return tag;
    const isTable = name.toLowerCase() === 'table';
    const lines = isTable ? 'border-collapse: collapse;' : 'border: 1px solid #999; padding: 4px 8px;';
    const padding = isTable && !/cellpadding/i.test(attributes) ? ' cellpadding="8"' : '';
    return / style="/i.test(attributes)
      ? tag.replace(/ style="/i, (start) => `${padding}${start}${lines} `)
      : `<${name}${padding} style="${lines}"${attributes}>`;
  });

/**
 * LibreOffice knows only the distance of paragraphs: the next one would stick to a list or table. In browsers, which keep
 * the larger one of two distances, it is the usual one.
 */
const withGapsBehind = (html: string): string =>
  replaceTags(
    html,
    /(<\/(?:ul|ol|table)>(?:<(?:ul|ol)(?:\s[^>]*)?><li(?:\s[^>]*)?>)?<p)(?: style="([^"]*)")?(?=[\s>])/gi,
    (_all: string, start: string, style = '') => {
      const others = style.split(';').filter((rule) => rule.trim() && !/^\s*margin:/.test(rule));
      const margin = /(?:^|;)\s*margin:/.test(style) ? 'margin: 16px 0px 0px' : 'margin-top: 16px';
      return `${start} style="${[...others, margin].join(';')}"`;
    },
  );

/** LibreOffice makes styles of "strong" and "em", of which a word has only one: copied from there, it would lose the other. */
const withPlainMarks = (html: string): string =>
  replaceTags(
    html,
    /<(\/?)(strong|em)(?=[\s>])/gi,
    (_all: string, slash: string, name: string) => `<${slash}${name.toLowerCase() === 'em' ? 'i' : 'b'}`,
  );

/** What the editor and browsers show by themselves, for programs that read only what is written. */
export const asWordProcessorsReadIt = (html: string): string =>
  withPlainMarks(withGapsBehind(withTableLines(html)));
