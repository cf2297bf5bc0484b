/** Text basics that typed text, triggers and snippets share. */

// Made at the first use: loading the rules costs a start-up several milliseconds.
let made: Intl.Segmenter | undefined;
const segmenter = (): Intl.Segmenter => {
  made ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  return made;
};

export const nfc = (text: string): string => text.normalize('NFC');

export const codePoints = (text: string): string[] => Array.from(text);

/** Counts without making a list of them. */
export const countCodePoints = (text: string): number => {
  let count = text.length;
  for (let at = 1; at < text.length; at += 1) {
    const low = text.charCodeAt(at);
    if (low < 0xdc00 || low > 0xdfff) continue;
    const high = text.charCodeAt(at - 1);
    if (high >= 0xd800 && high <= 0xdbff) count -= 1;
  }
  return count;
};

/** What a reader sees as one character. */
export const graphemes = (text: string): string[] =>
  Array.from(segmenter().segment(text), (part) => part.segment);

/** In ASCII only CR LF is a cluster. */
const HAS_CLUSTERS = /[^\0-\x7f]|\r\n/;

export const countGraphemes = (text: string): number => {
  // What most people type, and the first snippet needn't wait for the rules.
  if (!HAS_CLUSTERS.test(text)) return text.length;
  let count = 0;
  for (const _ of segmenter().segment(text)) count += 1;
  return count;
};

const HAS_MARKS = /\p{M}/u;
const GOES_WHOLE =
  /[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Emoji}]/u;

/**
 * How many presses of Backspace delete this text. Of a letter with vowels or tones around it, as Thai and Hindi have
 * them, applications delete one sign after the other.
 */
export const countBackspaces = (text: string): number => {
  if (!HAS_MARKS.test(text)) return countGraphemes(text);
  const presses = graphemes(text).map((one) => (GOES_WHOLE.test(one) ? 1 : countCodePoints(one)));
  return presses.reduce((sum, count) => sum + count, 0);
};

/** The longest cluster worth knowing, in UTF-16 units: a family of emoji with skin tones has about 40. */
const LONGEST_GRAPHEME = 64;

/** What one press of Backspace leaves. */
export const dropLastGrapheme = (text: string): string => {
  const last = text.charCodeAt(text.length - 1);
  // Finding clusters is slow for something asked at every key, and in ASCII only CR LF is one.
  if (last < 0x80 && last !== 0x0a) return text.slice(0, -1);
  return text.slice(0, text.length - (graphemes(text.slice(-LONGEST_GRAPHEME)).at(-1)?.length ?? 0));
};

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

export const escapeHtml = (text: string): string =>
  text.replace(/[&<>"']/g, (char) => ENTITIES[char] ?? char);

/** For a pattern that looks for exactly this text. */
export const escapeRegExp = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** Chinese and Japanese keyboards make signs as wide as their letters, such as "；"; they mean the same. */
export const narrowSigns = (text: string): string =>
  text.replace(/[\uff01-\uff5e]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0));
