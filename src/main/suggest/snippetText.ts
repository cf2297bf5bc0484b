/** What a snippet says, without its markup. */
import { withoutPictures } from '#shared/snippet/withoutPictures.ts';
import { codePoints } from '#shared/text.ts';
import { foldedWords } from './foldText.ts';

const PREVIEW_LENGTH = 80;

/** Each stretch from `open` to the nearest `close` becomes a space. An open one stays: the search is never repeated. */
const cut = (text: string, open: RegExp, close: RegExp): string => {
  const kept: string[] = [];
  let from = 0;
  for (;;) {
    open.lastIndex = from;
    const start = open.exec(text);
    close.lastIndex = open.lastIndex;
    const end = start && close.exec(text);
    if (!end) break;
    kept.push(text.slice(from, start.index));
    from = close.lastIndex;
  }
  return from === 0 ? text : [...kept, text.slice(from)].join(' ');
};

/** Further on nobody looks for words. */
const MOST_LETTERS = 500_000;

/** A value may be full of pictures, or of tags with nothing between them; the keyboard waits meanwhile. */
const beginningOf = (value: string): string =>
  value.length > MOST_LETTERS ? withoutPictures(value).slice(0, MOST_LETTERS) : value;

const withoutMarkup = (value: string): string => {
  const text = beginningOf(value);
  return text.includes('<') ? cut(cut(text, /<style/gi, /<\/style>/gi), /</g, />/g) : text;
};

export const valueWordsOf = (value: string): string[] => {
  let text = withoutMarkup(value);
  if (text.includes('&')) {
    text = text
      .replace(/&nbsp;/gi, ' ')
      .replace(/&#(?:39|x27|8217|x2019);/gi, "'")
      .replace(/&(?:#\d+|#x[\da-f]+|[a-z][a-z\d]*);/gi, ' ');
  }
  return foldedWords(text.includes('[#') ? cut(text, /\[#/g, /#\]/g) : text);
};

const withoutEntities = (text: string): string =>
  text.includes('&')
    ? text
        .replace(/&nbsp;/gi, ' ')
        .replace(/&lt;/gi, '<')
        .replace(/&gt;/gi, '>')
        .replace(/&amp;/gi, '&')
    : text;

/** One line of the snippet for the popup. */
export const previewOf = (value: string): string => {
  let line = '';
  for (const [word] of withoutEntities(withoutMarkup(value)).matchAll(/\S+/g)) {
    line += line ? ` ${word}` : word;
    // The rest can't be seen, however long it is.
    if (line.length > 2 * PREVIEW_LENGTH) break;
  }
  if (line.length <= PREVIEW_LENGTH) return line;
  const characters = codePoints(line.slice(0, 2 * PREVIEW_LENGTH + 2));
  if (characters.length <= PREVIEW_LENGTH) return line;
  return `${characters.slice(0, PREVIEW_LENGTH - 1).join('')}…`;
};
