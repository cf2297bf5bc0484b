/** HTML to plain text by fixed rules, the same in pages and main process and without a parser. */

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

export const regexHtmlToPlainText = (html: string | null | undefined): string =>
  decodeHtmlEntities(
    (html ?? '')
      .replace(/\r\n?/g, '\n')
      .replace(/<p(?![a-z])[^>]*>/gi, '')
      .replace(/<\/p\s*>/gi, '\n\n')
      .replace(/<\s*br\s*\/?\s*>/gi, '\n')
      .replace(/<h[1-6][^>]*>/gi, '')
      .replace(/<\/h[1-6]\s*>/gi, '\n')
      .replace(/<(?:ul|ol|li|div|section|article|header|footer)[^>]*>/gi, '')
      .replace(/<\/(?:ul|ol|li|div|section|article|header|footer)[^>]*>/gi, '\n')
      .replace(/<(style|script)\b[^>]*>[\s\S]*?<\/\1\s*>/gi, '')
      .replace(/<[^>]*>/g, ''),
  );
