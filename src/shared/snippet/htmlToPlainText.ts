/** HTML to plain text by fixed rules, the same in pages and main process and without a parser. */

import { replaceElements, replaceTags } from './replaceMarkup.ts';

const NAMED_ENTITIES: Record<string, string> = {
  nbsp: ' ',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  amp: '&',
};

const LAST_CODE_POINT = 0x10ffff;
const NO_BREAK_SPACE = 0xa0;

/** Decodes each reference once, so that "&amp;lt;" gives "&lt;". One that names no character stays as it is. */
export const decodeHtmlEntities = (text: string | null | undefined): string =>
  (text ?? '').replace(
    /&(?:#x([0-9a-f]+)|#([0-9]+)|(nbsp|lt|gt|quot|apos|amp));/gi,
    (reference, hex?: string, decimal?: string, name?: string) => {
      if (name) return NAMED_ENTITIES[name.toLowerCase()] ?? reference;
      const code = hex ? Number.parseInt(hex, 16) : Number.parseInt(decimal ?? '', 10);
      if (code === NO_BREAK_SPACE) return ' ';
      return code > 0 && code <= LAST_CODE_POINT ? String.fromCodePoint(code) : reference;
    },
  );

const BLOCKS = 'ul|ol|li|div|section|article|header|footer';
const TAGS: readonly (readonly [tag: RegExp, text: string])[] = [
  [/<p(?![a-z])[^>]*>/gi, ''],
  [/<\/p\s*>/gi, '\n\n'],
  [/<\s*br\s*(?:\/\s*)?>/gi, '\n'],
  [/<h[1-6][^>]*>/gi, ''],
  [/<\/h[1-6]\s*>/gi, '\n'],
  [new RegExp(`<(?:${BLOCKS})[^>]*>`, 'gi'), ''],
  [new RegExp(`</(?:${BLOCKS})[^>]*>`, 'gi'), '\n'],
];

export const regexHtmlToPlainText = (html: string | null | undefined): string => {
  let text = (html ?? '').replace(/\r\n?/g, '\n');
  for (const [tag, replacement] of TAGS) text = replaceTags(text, tag, replacement);
  for (const name of ['style', 'script']) text = replaceElements(text, name, () => '');
  return decodeHtmlEntities(replaceTags(text, /<[^>]*>/g, ''));
};
