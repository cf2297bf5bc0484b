const QUOTES = [
  ['"', '"'],
  ['“', '”'],
  ['„', '“'],
  ['«', '»'],
  ["'", "'"],
] as const;

/** Some templates leave out the opening tag. */
const withoutThoughts = (answer: string) => answer.replace(/^[\s\S]*?<\/think>/i, '');

const withoutFence = (answer: string) => {
  const text = answer.trim();
  const [head = '', fence = ''] = /^(`{3,}|~{3,})[\w+-]*[ \t]*\n/.exec(text) ?? [];
  const isWhole = head && text.endsWith(fence) && text.length >= head.length + fence.length;
  return isWhole ? text.slice(head.length, -fence.length).replace(/\n$/, '') : answer;
};

/** Only quotes around the whole: «"Yes", he said, "no".» keeps its own. */
const withoutQuotes = (answer: string) => {
  const trimmed = answer.trim();
  const pair = QUOTES.find(
    ([open, close]) => trimmed.length > 2 && trimmed.startsWith(open) && trimmed.endsWith(close),
  );
  const inner = trimmed.slice(1, -1);
  return pair && !pair.some((quote) => inner.includes(quote)) ? inner : answer;
};

const unwrappers = [withoutThoughts, withoutFence, withoutQuotes];

/** Blanks and line breaks at both ends as in the original: a marked word may come with the blank behind it. */
export const withEndsOf = (original: string, text: string): string => {
  const inner = text.trim();
  if (!inner || !original.trim()) return inner;
  const start = original.length - original.trimStart().length;
  return original.slice(0, start) + inner + original.slice(original.trimEnd().length);
};

/**
 * The text alone, without what models like to put around it: their thoughts, a code fence, quotation marks.
 * What the original itself had around it stays.
 */
export const bareAnswer = (answer: string, original = ''): string =>
  unwrappers
    .filter((unwrap) => unwrap(original) === original)
    .reduce((text, unwrap) => unwrap(text), answer)
    .trim();
