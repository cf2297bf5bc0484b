import { nfc } from '#shared/text.ts';
import { searchText } from './searchText.ts';

/**
 * The FTS5 expression for what a user has typed so far: every word, the last one perhaps half typed.
 * Null when there is no word in it.
 */
export const fullTextQuery = (typed: string): string | null => {
  // Marks belong to their letters; without them most words of Hindi would fall to pieces.
  const words = nfc(typed)
    .split(/[^\p{L}\p{N}\p{M}]+/u)
    .filter((word) => /[\p{L}\p{N}]/u.test(word))
    .map((word) => searchText(word).trim());
  return words.length > 0 ? `${words.map((word) => `"${word}"`).join(' AND ')}*` : null;
};
