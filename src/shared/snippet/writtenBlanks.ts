import { escapeMarkup } from './escapeMarkup.ts';

/** How a tab stands in HTML. Browsers show it by the style; word processors only take one that is written as a number. */
export const TAB_STYLE = 'white-space: pre;';

export const withWrittenTabs = (html: string): string =>
  html.replace(/\t+/g, (tabs) => `<span style="${TAB_STYLE}">${'&#9;'.repeat(tabs.length)}</span>`);

/** Escaped text as HTML that shows all its blanks, of which it else has one in a row and none at the edges of a line. */
export const withWrittenBlanks = (text: string): string =>
  withWrittenTabs(text.replace(/^ | (?= |$)/gm, '&nbsp;'));

/** Plain text as HTML that shows its lines, blanks and tabs. */
export const writtenText = (text: string): string =>
  withWrittenBlanks(escapeMarkup(text).replace(/\r\n?/g, '\n')).replaceAll('\n', '<br>');

/** What is typed on in a line. HTML drops its last blank; the others stay ordinary, or no line would break there. */
export const writtenOn = (typed: string): string =>
  escapeMarkup(typed)
    .replace(/ (?= |$)/g, '&nbsp;')
    .replaceAll('\n', '<br>');
