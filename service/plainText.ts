const NAMED: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' };

const characterOf = (entity: string): string | undefined => {
  if (!entity.startsWith('#')) return NAMED[entity.toLowerCase()];
  const code = /^#x/i.test(entity) ? Number.parseInt(entity.slice(2), 16) : Number(entity.slice(1));
  return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : undefined;
};

/** What a reader sees of an HTML value, on one line: good enough to search in and to count. */
export const plainText = (html: string): string => {
  // Behind the last ">" no tag can end: looking for one from each "<" there would take for ever.
  const markup = html.lastIndexOf('>') + 1;
  return (html.slice(0, markup).replace(/<[^>]*>/g, '') + html.slice(markup)).replace(
    /&(#\d{1,7}|#x[\da-f]{1,6}|[a-z]{2,4});/gi,
    (entity, name) => characterOf(name) ?? entity,
  );
};
