import { nfc } from '#shared/text.ts';

export interface SuffixMatch {
  /** The known key, as listed. */
  key: string;
  /** The characters at the end of the text that are this key, in NFC. */
  typed: string;
}

/** The known key with which a captured text ends: the longest one, and of these the one in the same letter case. */
export const knownSuffixMatch = (captured: string, keys: readonly string[]): SuffixMatch | null => {
  const text = nfc(captured);
  let best: (SuffixMatch & { exact: boolean }) | null = null;
  for (const key of keys) {
    const wanted = nfc(key);
    if (!wanted || wanted.length > text.length) continue;
    const typed = text.slice(-wanted.length);
    const exact = typed === wanted;
    if (!exact && typed.toLowerCase() !== wanted.toLowerCase()) continue;
    const longer = !best || typed.length > best.typed.length;
    if (longer || (typed.length === best?.typed.length && exact && !best.exact)) best = { key, typed, exact };
  }
  return best && { key: best.key, typed: best.typed };
};

/** The blanks of any width that stand at the end. */
export const trailingBlanks = (text: string): string =>
  /[ \t\u00a0\u2000-\u200a\u202f\u205f\u3000]*$/.exec(text)?.[0] ?? '';
