import { compile, type DomNode, type HtmlToTextOptions } from 'html-to-text';
import { TAB_STYLE } from '#shared/snippet/writtenBlanks.ts';

const textOf = (node: DomNode): string =>
  node.type === 'text' ? (node.data ?? '') : (node.children ?? []).map(textOf).join('');

const decodedUri = (address: string): string => {
  try {
    return decodeURI(address);
  } catch {
    return address;
  }
};

/** As a reader would say it: without "https://", "www." and the slash at the end. */
const spoken = (address: string): string =>
  decodedUri(address.trim().toLowerCase())
    .replace(/^mailto:/, '')
    .replace(/^[a-z][a-z0-9+.-]*:\/\//, '')
    .replace(/^www\./, '')
    .replace(/(?<!\/)\/+$/, '');

/** The address to show after a link's text; nothing when the text says the same. */
export const hrefUnlessSameAsText = (address: string, link: DomNode): string => {
  const text = textOf(link).trim();
  return text && spoken(text) === spoken(address) ? '' : address;
};

/** One line break before a block shows only after text outside of one; two blocks share what stands between. */
const block = (selector: string, trailingLineBreaks: number) => ({
  selector,
  format: 'block',
  options: { leadingLineBreaks: 1, trailingLineBreaks },
});

export const HTML_TO_TEXT_OPTIONS: HtmlToTextOptions = {
  wordwrap: false,
  preserveNewlines: true,
  // Without the zero-width space, which parts words in Thai and Khmer and would show as a blank.
  whitespaceCharacters: ' \t\r\n\f',
  formatters: {
    asWritten: (element, _walk, builder) => builder.addLiteral(textOf(element)),
    /** Columns are set apart as browsers do it, so that a spreadsheet finds them again. */
    cell(cell, walk, builder) {
      const first = cell.parent?.children?.find(({ type }) => type === 'tag');
      if (cell !== first) builder.addLiteral('\t');
      walk(cell.children, builder);
    },
  },
  selectors: [
    block('p', 2),
    block('div', 1),
    ...['h1', 'h2', 'h3', 'h4', 'h5', 'h6'].map((heading) => block(heading, 1)),
    // The editor sets every entry of a list in a paragraph.
    block('li > p', 1),
    block('table', 2),
    block('tr', 1),
    { selector: 'td', format: 'cell' },
    { selector: 'th', format: 'cell' },
    { selector: 'td > p', format: 'inline' },
    { selector: 'th > p', format: 'inline' },
    { selector: 'img', format: 'skip' },
    // A tab.
    { selector: `span[style="${TAB_STYLE}"]`, format: 'asWritten' },
    {
      selector: 'a',
      options: {
        noAnchorUrl: true,
        // The library's types lack the third argument, the link.
        pathRewrite: ((address: string, _metadata: unknown, link: DomNode) =>
          hrefUnlessSameAsText(address, link)) as (path: string) => string,
      },
    },
  ],
};

/** HTML as the text that a reader sees. */
let convert: ((html: string) => string) | undefined;

export const htmlToPlainText = (html: string): string => {
  // Made at the first use, since the keyboard is heard only after everything has loaded.
  convert ??= compile(HTML_TO_TEXT_OPTIONS);
  return convert(html);
};
