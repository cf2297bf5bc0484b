import { insertAtEnd } from '#shared/snippet/insertAtEnd.ts';

const END_OF_FRAGMENT = '<!--EndFragment-->';

/** The text with what was typed on behind it. */
export const typedBehind = (
  content: { text: string; html?: string; rtf?: string },
  typed: string,
): { text: string; html?: string; rtf?: string } => {
  if (!typed) return content;
  const { text, html = '' } = content;
  const end = html.lastIndexOf(END_OF_FRAGMENT);
  const fragment = end < 0 ? html : html.slice(0, end);
  return {
    text: text + typed,
    html: html && insertAtEnd(fragment, typed) + html.slice(fragment.length),
  };
};
