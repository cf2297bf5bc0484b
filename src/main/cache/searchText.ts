import { accentFold, isAscii } from '#shared/accentFolding.ts';

/** Scripts without blanks between words: each character counts as a word, and words as neighbours. */
const WITHOUT_BLANKS = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/gu;

const PICTURE = ';base64,';

/** A picture inside a text is a hundred thousand letters that nobody looks for. */
const withoutPictures = (text: string): string => {
  let kept = '';
  let from = 0;
  for (let at = text.indexOf(PICTURE); at >= 0; at = text.indexOf(PICTURE, from)) {
    kept += text.slice(from, at);
    from = at + PICTURE.length;
    const rest = /[^A-Za-z0-9+/=]/g;
    rest.lastIndex = from;
    from = rest.exec(text)?.index ?? text.length;
  }
  return from === 0 ? text : kept + text.slice(from);
};

/** What the search compares: "ё" is found by "е", "ł" by "l", and a Chinese word inside a longer one. */
export const searchText = (text: string | null): string => {
  const words = withoutPictures(text ?? '');
  return isAscii(words) ? words : accentFold(words).replace(WITHOUT_BLANKS, ' $& ');
};
