/** Texts as they stand in a row of a list. */
import { decodeHtmlEntities } from '#shared/snippet/htmlToPlainText.ts';
import { replaceTags } from '#shared/snippet/replaceMarkup.ts';

export const truncate = (text: string, length: number): string =>
  // Not in the middle of a character.
  text.length > length ? `${text.slice(0, length).replace(/[\ud800-\udbff]$/, '')}...` : text;

export const snippetPreviewText = (value: string | null | undefined, length = 500): string =>
  truncate(decodeHtmlEntities(replaceTags(value ?? '', /<[^>]*>/g, '')), length);

export const toTitleCase = (text: string | null | undefined): string =>
  text ? text.replace(/\w\S*/g, (word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase()) : '-';
