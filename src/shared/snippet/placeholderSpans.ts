/** Where a text snippet's HTML has placeholders, as the editor writes them. */
import { replaceElements } from './replaceMarkup.ts';

export const placeholderOf = (tag: string): string | undefined =>
  /\sdata-placeholder="([^"]+)"/i.exec(tag)?.[1];

/** An empty line is one only with a line break in it. */
export const withEmptyLines = (html: string): string =>
  html.replace(/<p(?![a-z])[^<>]*>(?:\s|&nbsp;)*<\/p>/gi, '<p><br></p>');

/** Null leaves a placeholder where it is. */
export const replacePlaceholders = (
  html: string,
  textFor: (slug: string, tag: string) => string | null,
): string => {
  const fill = (tag: string) => {
    const slug = placeholderOf(tag);
    return slug ? textFor(slug, tag) : null;
  };
  return replaceElements(html, 'span', fill, { onOneLine: true });
};
