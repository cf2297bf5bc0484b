import { isBlock } from './pastedBlocks.ts';

/** Whether the text in it shows its line breaks and blanks as they are. */
export const keepsLines = (element: Element, inherited: boolean): boolean => {
  const own = /white-space(?:-collapse)?:\s*([a-z-]+)/i.exec(element.getAttribute('style') ?? '')?.[1];
  if (own) return /^(?:pre|break)/i.test(own);
  return inherited || ['pre', 'textarea'].includes(element.localName);
};

/**
 * Office programs and some browsers break the lines of their HTML wherever they like. What reads the text piece by
 * piece would take that for the text's own line breaks. `keep` gets the pieces that show theirs.
 */
export const joinSourceLines = (root: ParentNode, keep: (text: Text) => void = () => {}): void => {
  /** Ends with a blank that was a line break: none is left at the end of a paragraph. */
  let open: Text | null = null;
  let isAfterBlank = true;
  const endLine = () => {
    if (open) open.data = open.data.slice(0, -1);
    open = null;
    isAfterBlank = true;
  };
  const goOn = () => {
    open = null;
    isAfterBlank = false;
  };
  const join = (text: Text) => {
    // From the first blank on only: else a long row of them is looked through from each.
    const joined = text.data.replace(/(?<![ \t\f])[ \t\f]*[\r\n][ \t\r\n\f]*/g, '\n');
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
          goOn();
          keep(node as Text);
        }
      } else if (node.nodeType === Node.ELEMENT_NODE) {
        const endsLine = isBlock(node) || node.nodeName === 'BR';
        if (endsLine) endLine();
        else if (node.nodeName === 'IMG') goOn();
        walk(node, keepsLines(node as Element, areKept));
        if (endsLine) endLine();
      }
    }
  };
  walk(root, false);
  endLine();
};
