/** Pieces of HTML as nodes. They belong to no page: nothing in them loads or runs. */

export const parseFragment = (html: string): DocumentFragment => {
  const holder = document.createElement('template');
  holder.innerHTML = html;
  return holder.content;
};

export const fragmentHtml = (fragment: DocumentFragment): string => {
  const holder = document.createElement('template');
  holder.content.append(fragment);
  return holder.innerHTML;
};

export const isElement = (node: Node | null): node is Element => node?.nodeType === 1;
export const isText = (node: Node | null): node is Text => node?.nodeType === 3;

/** Something to see: text that is not only spaces, or a picture. */
export const hasContent = (node: Node): boolean =>
  /\S/.test(node.textContent ?? '') ||
  (isElement(node) && (node.tagName === 'IMG' || node.querySelector('img') !== null));
