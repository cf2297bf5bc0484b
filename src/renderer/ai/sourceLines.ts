const BLOCKS = new Set(
  `address article aside blockquote body br caption dd div dl dt figcaption figure footer form h1 h2 h3 h4 h5 h6 header
  hr li main nav ol p pre section table tbody td tfoot th thead tr ul`.split(/\s+/),
);

/** Whether the text in it shows its line breaks and blanks as they are. */
export const keepsLines = (element: Element, inherited: boolean): boolean => {
  const own = /white-space(?:-collapse)?:\s*([a-z-]+)/i.exec(element.getAttribute('style') ?? '')?.[1];
  if (own) return /^(?:pre|break)/i.test(own);
  return inherited || ['pre', 'textarea'].includes(element.localName);
};

/**
 * Office programs and some browsers break the lines of their HTML wherever they like. What reads the text piece by
 * piece would take that for the text's own line breaks.
 */
export const joinSourceLines = (root: ParentNode): void => {
  /** Ends with a blank that was a line break: none is left at the end of a paragraph. */
  let open: Text | null = null;
  let isAfterBlank = true;
  const endLine = () => {
    if (open) open.data = open.data.slice(0, -1);
    open = null;
    isAfterBlank = true;
  };
  const join = (text: Text) => {
    const joined = text.data.replace(/[ \t]*[\r\n][ \t\r\n]*/g, '\n');
    const kept = isAfterBlank ? joined.replace(/^\n/, '') : joined;
    text.data = kept.replaceAll('\n', ' ');
    if (!kept) return;
    open = kept.endsWith('\n') ? text : null;
    isAfterBlank = /[ \t\n]$/.test(kept);
  };
  const walk = (parent: Node, areKept: boolean) => {
    for (const node of Array.from(parent.childNodes)) {
      if (node.nodeType === Node.TEXT_NODE) {
        if (!areKept) join(node as Text);
        else if ((node as Text).data) {
          open = null;
          isAfterBlank = false;
        }
      } else if (node.nodeType === Node.ELEMENT_NODE) {
        const isBlock = BLOCKS.has((node as Element).localName);
        if (isBlock) endLine();
        walk(node, keepsLines(node as Element, areKept));
        if (isBlock) endLine();
      }
    }
  };
  walk(root, false);
  endLine();
};
