/** For `querySelector`: what begins a line of its own in another program's HTML. */
export const BLOCKS =
  'address, article, aside, blockquote, body, caption, center, col, colgroup, dd, div, dl, dt, figcaption, figure, ' +
  'footer, form, h1, h2, h3, h4, h5, h6, header, hr, li, main, nav, ol, p, pre, section, table, tbody, td, tfoot, th, ' +
  'thead, tr, ul';
const NAMES = new Set(BLOCKS.toUpperCase().split(', '));

export const isBlock = (node: Node | null): boolean => node !== null && NAMES.has(node.nodeName);

/** Whether it stands at the edge of a line, where a browser shows neither a space nor a last line break. */
export const isAtEdge = (node: Node, side: 'previousSibling' | 'nextSibling'): boolean => {
  for (let at: Node | null = node; at; at = at.parentNode) {
    const sibling = at[side];
    if (sibling) return isBlock(sibling) || sibling.nodeName === 'BR';
    if (isBlock(at.parentNode)) return true;
  }
  return true;
};
