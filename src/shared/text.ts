/** Text basics that typed text, triggers and snippets share. */

const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

export const nfc = (text: string): string => text.normalize('NFC');

export const codePoints = (text: string): string[] => Array.from(text);

/** What a reader sees as one character, and one press of Backspace deletes. */
export const graphemes = (text: string): string[] =>
  Array.from(segmenter.segment(text), (part) => part.segment);

export const countGraphemes = (text: string): number => {
  let count = 0;
  for (const _ of segmenter.segment(text)) count += 1;
  return count;
};

/** What one press of Backspace leaves. */
export const dropLastGrapheme = (text: string): string =>
  text.slice(0, text.length - (graphemes(text).at(-1)?.length ?? 0));

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

export const escapeHtml = (text: string): string =>
  text.replace(/[&<>"']/g, (char) => ENTITIES[char] ?? char);
