/** What a request carries, before anybody asks what it means. */
import { invalid, tooLarge } from '../problem.ts';

/** Far more than any window sends, far less than what no longer can be written out again. */
const MAX_NESTING = 64;
/** Twice the largest choice from a file of 100,000 snippets. Ten million empty lists would take seconds to read. */
const MOST_VALUES = 200_000;
/** Two passwords, in whatever alphabet. */
const LONGEST_FORM = 20_000;

const BACKSLASH = 0x5c;

/** Where the text that begins at a quotation mark ends. */
const endOfText = (json: string, start: number): number => {
  for (let end = json.indexOf('"', start + 1); end >= 0; end = json.indexOf('"', end + 1)) {
    let backslashes = 0;
    while (json.charCodeAt(end - 1 - backslashes) === BACKSLASH) backslashes += 1;
    if (backslashes % 2 === 0) return end;
  }
  return json.length;
};

/** Before it is parsed: afterwards the time has been spent. */
const checkShape = (json: string): void => {
  let levels = 0;
  let values = 0;
  for (let at = 0; at < json.length; at += 1) {
    const sign = json[at]!;
    if (sign === '"') at = endOfText(json, at);
    else if (']}'.includes(sign)) levels -= 1;
    else if ('[{,'.includes(sign)) values += 1;
    if ('[{'.includes(sign)) levels += 1;
    if (levels > MAX_NESTING) throw invalid('The request is nested too deeply.');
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
