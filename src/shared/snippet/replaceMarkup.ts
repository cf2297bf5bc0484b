/**
 * Rules about tags that take the time which the text's length asks for, whoever wrote it. A plain pattern such as
 * `<[^>]*>` looks from every "<" to the end when no ">" follows: minutes for a long text.
 */

/** As `html.replace`, for a pattern that matches one tag from "<" to the next ">". */
export const replaceTags = (
  html: string,
  tag: RegExp,
  replacement: string | ((tag: string, ...groups: string[]) => string),
): string => {
  const end = html.lastIndexOf('>') + 1;
  // Texts and functions both work here; only the types set them apart.
  return html.slice(0, end).replace(tag, replacement as string) + html.slice(end);
};

/** Finds the next match at or after a place; the places asked for only grow. */
const finder = (text: string, pattern: RegExp) => {
  let found: RegExpExecArray | null | undefined;
  return (from: number): RegExpExecArray | null => {
    if (found === null || (found && found.index >= from)) return found;
    pattern.lastIndex = from;
    found = pattern.exec(text);
    return found;
  };
};

/**
 * Replaces elements from their opening tag to the next closing one. `replace` gets the opening tag and answers null to
 * leave the element as it is.
 */
export const replaceElements = (
  html: string,
  name: string,
  replace: (openingTag: string) => string | null,
  { onOneLine = false } = {},
): string => {
  const openings = new RegExp(`<${name}(?=[\\s/>])[^>]*>`, 'gi');
  const closing = finder(html, new RegExp(`</${name}\\s*>`, 'gi'));
  const lineBreak = onOneLine ? finder(html, /[\n\r\u2028\u2029]/g) : () => null;
  let result = '';
  let done = 0;
  for (const { 0: tag, index } of html.slice(0, html.lastIndexOf('>') + 1).matchAll(openings)) {
    if (index < done) continue;
    const from = index + tag.length;
    const end = closing(from);
    if (!end) break;
    if ((lineBreak(from)?.index ?? end.index) < end.index) continue;
    const replacement = replace(tag);
    if (replacement === null) continue;
    result += html.slice(done, index) + replacement;
    done = end.index + end[0].length;
  }
  return result + html.slice(done);
};
