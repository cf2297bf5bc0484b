import { protectTrailingSpaces } from '#shared/snippet/trailingSpaces.ts';

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** Plain text as one paragraph that shows its line breaks. */
export const paragraphOf = (text: string): string =>
  `<p>${text
    .replace(/[&<>]/g, (character) => ENTITIES[character] ?? character)
    .replace(/\r\n?|\n/g, '<br>')}</p>`;

/** A snippet's value for the editor. Like the paste, it takes what doesn't begin with a tag for plain text. */
export const documentHtml = (value: string): string =>
  /^\s*</.test(value) ? protectTrailingSpaces(value) : paragraphOf(value);

/** A text that another screen offers, which may be either. */
export const proposedHtml = (value: string): string => {
  if (!/<\/?[a-z]/i.test(value)) return paragraphOf(value);
  return /^\s*</.test(value) ? value : `<p>${value}</p>`;
};
