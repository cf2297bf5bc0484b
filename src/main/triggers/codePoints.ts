/** Typed text is matched by code points: one emoji is one step, whatever its length in memory. */

/** The code point that ends just before `end`, in UTF-16 units. */
export const codePointEndingAt = (text: string, end: number): number => {
  const unit = text.charCodeAt(end - 1);
  if (unit < 0xdc00 || unit > 0xdfff || end < 2) return unit;
  const pair = text.codePointAt(end - 2) as number;
  return pair > 0xffff ? pair : unit;
};

/** Where the last `count` code points of the text begin, in UTF-16 units. */
export const startOfLast = (text: string, count: number): number => {
  let start = text.length;
  for (let left = count; left > 0 && start > 0; left -= 1) {
    start -= codePointEndingAt(text, start) > 0xffff ? 2 : 1;
  }
  return start;
};

/** The character that stands before the last `count` code points; absent when there is none. */
export const codePointBefore = (text: string, count: number): string | undefined => {
  const start = startOfLast(text, count);
  return start > 0 ? String.fromCodePoint(codePointEndingAt(text, start)) : undefined;
};
