import type { SnippetType } from '#shared/records.ts';
import { replaceTags } from './replaceMarkup.ts';

/** What is content without a letter in it. */
const CONTENT = /<(?:img|hr|li)\b|\sdata-placeholder=/i;

/** A text whose trigger would bring nothing at all. No-break spaces are there on purpose. */
export const insertsNothing = (type: SnippetType, value: string): boolean => {
  if (type !== 'text' || !/^\s*</.test(value)) return !value;
  return !CONTENT.test(value) && !/[^ \t\r\n]/.test(replaceTags(value, /<[^>]*>/g, ''));
};
