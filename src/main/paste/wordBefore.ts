/** Finds the trigger of a snippet in the text before the caret. */

import { countBackspaces, nfc } from '#shared/text.ts';
import { knownSuffixMatch, trailingBlanks } from './knownSuffixMatch.ts';

/** Where a captured trigger stands: before the caret, with blanks between the two at most. */
export interface CapturedWord {
  /** The trigger's key as the library writes it. */
  trigger: string;
  /** The symbols before it that belong to a snippet with this key. */
  prefix: string;
  /** The length of prefix and trigger, in presses of Backspace. */
  length: number;
  blanksAfter: string;
}

export interface WantedWord {
  /** For scripts that write words without blanks: one of these must end the line. */
  knownKeys: readonly string[];
  /** Any word will do, such as the beginning of a key. */
  anyWord?: boolean;
  /** The prefixes of the snippets with this key, the longest first. */
  prefixesOf(key: string): readonly string[];
}

export const withPrefixOf = (
  word: CapturedWord,
  before: string,
  prefixes: readonly string[],
): CapturedWord => {
  const prefix = prefixes.find((one) => before.endsWith(one)) ?? '';
  return { ...word, prefix, length: word.length + countBackspaces(prefix) };
};

const WITHOUT_BLANKS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}\p{Script=Tibetan}]/u;

/** The last word of a line, in scripts that show where it begins. */
const lastWordOf = (text: string) => {
  const [word = ''] = /[\p{L}\p{N}\p{M}_]+$/u.exec(text) ?? [];
  return word && !WITHOUT_BLANKS.test(word) ? { key: word, typed: word } : null;
};

/** In what an application has copied: the word, or the line where one of the known keys must end it. */
export const findCopied = (copied: string, wanted: WantedWord): CapturedWord | null => {
  const { knownKeys, prefixesOf, anyWord = false } = wanted;
  const blanksAfter = trailingBlanks(copied);
  const text = copied.trim();
  if (knownKeys.length === 0)
    return { trigger: text, prefix: '', length: countBackspaces(text), blanksAfter };
  const match = knownSuffixMatch(text, knownKeys) ?? (anyWord ? lastWordOf(nfc(text)) : null);
  if (!match) return null;
  const word = { trigger: match.key, prefix: '', length: countBackspaces(match.typed), blanksAfter };
  return withPrefixOf(word, nfc(text).slice(0, -match.typed.length), prefixesOf(match.key));
};

/** In what was typed. Applications would part the last word from the signs before it. */
export const findTyped = (typed: string, wanted: WantedWord): CapturedWord | null => {
  if (wanted.knownKeys.length > 0) return findCopied(typed, wanted);
  const text = typed.trimEnd();
  const [key = ''] = /[\p{L}\p{N}\p{M}_]+$/u.exec(text) ?? /\S+$/.exec(text) ?? [];
  const word = { trigger: key, prefix: '', length: countBackspaces(key), blanksAfter: trailingBlanks(typed) };
  return withPrefixOf(word, text.slice(0, -key.length), wanted.prefixesOf(key));
};
