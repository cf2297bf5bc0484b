import { isAscii, searchFold } from '#shared/accentFolding.ts';
import { withoutPictures } from '#shared/snippet/withoutPictures.ts';

/** Scripts without blanks between words: each character counts as a word, and words as neighbours. */
const WITHOUT_BLANKS = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/gu;

/** What the search compares: "ё" is found by "е", "ß" by "ss", and a Chinese word inside a longer one. */
export const searchText = (text: string | null): string => {
  // A picture inside a text is a hundred thousand letters that nobody looks for.
  const words = withoutPictures(text ?? '');
  return isAscii(words) ? words : searchFold(words).replace(WITHOUT_BLANKS, ' $& ');
};
