import { protectTrailingSpaces, sameSnippetHtml } from '#shared/snippet/trailingSpaces.ts';
import { withWrittenTabs, writtenText } from '#shared/snippet/writtenBlanks.ts';

/** Plain text as one paragraph that shows its line breaks and blanks. */
export const paragraphOf = (text: string): string => `<p>${writtenText(text)}</p>`;

/** A line break alone in a paragraph only keeps it open where it is pasted; the editor would show two lines. */
const withoutFillers = (html: string): string => html.replace(/(<p\b[^<>]*>)<br\s*\/?>(?=<\/p>)/gi, '$1');

/** Whether the editor's document already is what the value asks for. */
export const isShown = (value: string, current: string): boolean =>
  sameSnippetHtml(value, current) || sameSnippetHtml(withoutFillers(value), current);

/** A snippet's value for the editor. Like the paste, it takes what doesn't begin with a tag for plain text. */
export const documentHtml = (value: string): string =>
  /^\s*</.test(value) ? withoutFillers(protectTrailingSpaces(value)) : paragraphOf(value);

const BLOCK = /<(?:p|div|br|h[1-6]|ul|ol|li|blockquote|pre|table)\b/i;

/** A text that another screen offers, which may be either. */
export const proposedHtml = (value: string): string => {
  if (!/<\/?[a-z]/i.test(value)) return paragraphOf(value);
  // With nothing but bold words or links in it, its lines are its own.
  if (!BLOCK.test(value)) return storedHtml(`<p>${value.trim().replace(/\r\n?|\n/g, '<br>')}</p>`);
  return /^\s*</.test(value) ? value : `<p>${value}</p>`;
};

/**
 * The editor sets each list entry and cell in a paragraph of its own, and shows them close together. Where they are
 * pasted, paragraphs keep their distance.
 */
const withTightEntries = (html: string): string =>
  html.replace(
    /(<(?:li|td|th)\b[^>]*><p)(?: style="([^"]*)")?>(?=.*?<\/p>(<\/|<[uo]l\b)?)/gs,
    (all, start: string, style = '', isAlone?: string) =>
      isAlone ? `${start} style="${style && `${style} `}margin: 0px;">` : all,
  );

/**
 * The document as it is stored. It shows every space and tab; where it is pasted, HTML shows one of several and none at
 * the start of a line.
 */
export const storedHtml = (html: string): string =>
  // Tags are passed over whole: a picture in one is long.
  withTightEntries(html).replace(/(<[^>]*>|^)([^<>]*)/g, (_all, tag: string, text: string) => {
    const spaces = text.replace(/ (?= )/g, '&nbsp;');
    const shown = /^<(?:p|li|h[1-6]|br)\b/.test(tag) ? spaces.replace(/^ /, '&nbsp;') : spaces;
    return tag + withWrittenTabs(shown);
  });
