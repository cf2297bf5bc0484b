import { appUtils } from '#renderer/ui/appUtils.ts';

const PREVIEW_LENGTH = 500;
const LOOKED_AT = 10 * PREVIEW_LENGTH;

/** The beginning of a snippet in one line. Words of two paragraphs stay two words. */
export const previewOf = ({ type, ...snippet }: { type: string; value: string | null }): string => {
  const value = snippet.value ?? '';
  // A text without formatting is stored as it is.
  if (type !== 'text' || !/^\s*</.test(value)) return appUtils.truncate(value, PREVIEW_LENGTH);
  const start = value.slice(0, LOOKED_AT);
  // The cut may go through a tag.
  const cut = value.length > LOOKED_AT ? start.indexOf('<', start.lastIndexOf('>') + 1) : -1;
  const whole = cut < 0 ? start : start.slice(0, cut);
  const spaced = whole.replace(/<(?:\/(?:p|div|li|h\d|td|th)|br)\b/gi, ' $&');
  return appUtils.snippetPreviewText(spaced, PREVIEW_LENGTH);
};
