/** Stretches at the end of the typed text, as typed. */
import { codePoints } from '#shared/text.ts';
import { foldedWords, isWordCharacter } from './foldText.ts';

const MOST_TOKENS = 6;

export interface TypedSpan {
  text: string;
  /** Folded. */
  words: string[];
  tokens: number;
  /** The last word before the span; null at the start and behind signs. */
  before: string | null;
}

/** The last six tokens and fewer, down to `fewest`; without what folds to fewer words than tokens. */
export function* typedSpans(tail: string, fewest: number): Generator<TypedSpan, void> {
  const typed = tail.trimEnd();
  const tokens = [...typed.matchAll(/\S+/g)];
  for (let count = Math.min(MOST_TOKENS, tokens.length); count >= fewest; count -= 1) {
    const first = tokens.length - count;
    const characters = codePoints(typed.slice(tokens[first]?.index));
    const start = characters.findIndex(isWordCharacter);
    if (start < 0) continue;
    const text = characters.slice(start).join('');
    const words = foldedWords(text);
    if (words.length < count) continue;
    yield { text, words, tokens: count, before: foldedWords(tokens[first - 1]?.[0] ?? '').at(-1) ?? null };
  }
}

const SIGN = /[^\s\p{L}\p{N}]/u;

/**
 * What stands in the way of a snippet that replaces this text: the signs right before it too, as far as the
 * snippet's own prefix ends with them. A bracket before the word stays.
 */
export const withOwnSigns = (tail: string, text: string, prefix: string): string => {
  if (!text || !tail.endsWith(text)) return text;
  const before = tail.slice(0, tail.length - text.length);
  for (let length = prefix.length; length > 0; length -= 1) {
    const signs = prefix.slice(-length);
    if (before.endsWith(signs) && codePoints(signs).every((sign) => SIGN.test(sign))) return signs + text;
  }
  return text;
};
