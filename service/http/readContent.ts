/** What a request carries, before anybody asks what it means. */
import { invalid, tooLarge } from '../problem.ts';

/** Far more than any window sends, far less than what no longer can be written out again. */
const MAX_NESTING = 64;
/** Twice the largest choice from a file of 100,000 snippets. Ten million empty lists would take seconds to read. */
const MOST_VALUES = 200_000;
/** Two passwords, in whatever alphabet. */
const LONGEST_FORM = 20_000;

const QUOTE = 0x22;
const COMMA = 0x2c;
const BACKSLASH = 0x5c;

/** Looked at before it is parsed, sign by sign: that takes a fiftieth of a second for the longest text. */
const checkShape = (text: string): void => {
  let levels = 0;
  let values = 0;
  let isInText = false;
  for (let at = 0; at < text.length; at += 1) {
    const sign = text.charCodeAt(at);
    if (sign === QUOTE) isInText = !isInText;
    else if (isInText) {
      if (sign === BACKSLASH) at += 1;
    } else if (sign === COMMA) values += 1;
    else if ((sign | 0x20) === 0x7b) {
      // "[" or "{"
      levels += 1;
      values += 1;
      if (levels > MAX_NESTING) throw invalid('The request is nested too deeply.');
    } else if ((sign | 0x20) === 0x7d) levels -= 1;
    if (values > MOST_VALUES) throw tooLarge();
  }
};

export const readJson = (text: string): unknown => {
  if (!text.trim()) return undefined;
  checkShape(text);
  try {
    return JSON.parse(text);
  } catch {
    throw invalid('The request is not readable JSON.');
  }
};

/** Only the pages behind the links in mails send forms. */
export const readForm = (text: string): unknown => {
  if (text.length > LONGEST_FORM) throw tooLarge();
  return Object.fromEntries(new URLSearchParams(text));
};
