/** Where a typed word ends. Matching and typing share one set, so that both see the same words. */

const WHITE_SPACE = [
  ...'\t\n\v\f\r \u00a0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200a',
  ...'\u2028\u2029\u202f\u205f\u3000\ufeff',
];

export const SOFT_DELIMITERS: ReadonlySet<string> = new Set([...WHITE_SPACE, ...'.,!?;:()[]{}"']);

export const isWhiteSpace = (char: string): boolean => /^\s$/.test(char);

/** The start of the text counts as a boundary, for both. */
export const isBoundary = (before: string | undefined): boolean =>
  before === undefined || SOFT_DELIMITERS.has(before);

export const isWordStartBoundary = (before: string | undefined): boolean =>
  before === undefined || isWhiteSpace(before);

export const STARTS_WITH_WORD_CHAR = /^[\p{L}\p{N}\p{M}_]/u;
