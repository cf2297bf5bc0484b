/** One piece at the end of an HTML text. */
export interface TailUnit {
  kind: 'space' | 'tab' | 'lineBreak' | 'closingTag' | 'inlineTag' | 'otherTag' | 'content';
  /** Where the piece begins. */
  start: number;
  /** The tag's name in lower case; empty for anything else. */
  tag: string;
}

const SPACE_ENTITIES = ['&nbsp;', '&#160;', '&#xa0;'];

const INLINE_TAGS = new Set(
  'strong b em i u s strike del ins span a code mark sub sup small font abbr cite q'.split(' '),
);

const tagUnit = (html: string, end: number): TailUnit => {
  const start = html.lastIndexOf('<', end - 1);
  const [, slash, name = ''] =
    (start >= 0 && /^<(\/?)([a-z][a-z0-9]*)(?=[\s/>])[^>]*>$/i.exec(html.slice(start, end))) || [];
  const tag = name.toLowerCase();
  if (!tag) return { kind: 'content', start: end - 1, tag };
  if (slash) return { kind: 'closingTag', start, tag };
  return { kind: INLINE_TAGS.has(tag) ? 'inlineTag' : 'otherTag', start, tag };
};

/** The last piece of `html` before `end`, which is above 0. */
export const lastUnit = (html: string, end: number): TailUnit => {
  const single = (kind: TailUnit['kind']): TailUnit => ({ kind, start: end - 1, tag: '' });
  switch (html[end - 1]) {
    case ' ':
    case '\u00a0':
      return single('space');
    case '\t':
      return single('tab');
    case '\r':
    case '\n':
      return single('lineBreak');
    case ';': {
      const entity = html.slice(Math.max(0, end - 6), end).toLowerCase();
      return SPACE_ENTITIES.includes(entity) ? { kind: 'space', start: end - 6, tag: '' } : single('content');
    }
    case '>':
      return tagUnit(html, end);
    default:
      return single('content');
  }
};
