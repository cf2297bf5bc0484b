/** Where lines begin and end in another program's HTML. */
import { BLOCKS, isAtEdge, isBlock } from './pastedBlocks.ts';

/** Line breaks of a text that shows them: where it is pasted next, they show only as elements. */
export const breakLines = (text: Text) => {
  const lines = text.data.split(/\r\n?|\n/);
  // The last one before the end of a block shows nothing.
  if (lines.at(-1) === '' && isAtEdge(text, 'nextSibling')) lines.pop();
  const nodes = lines.flatMap((line, index) =>
    index ? [text.ownerDocument.createElement('br'), line] : line,
  );
  text.replaceWith(...nodes);
};

/** A block whose neighbours stand on the lines right above and below it. */
const isLine = (node: Node | null): node is HTMLElement => {
  if (!(node instanceof HTMLElement) || !/^(?:DIV|P)$/.test(node.tagName)) return false;
  const { marginTop, marginBottom, textAlign } = node.style;
  const isApart = (margin: string) => (margin ? Number.parseFloat(margin) > 0 : node.tagName === 'P');
  if (isApart(marginTop) || isApart(marginBottom) || /center|right/.test(textAlign)) return false;
  return !node.dataset.placeholder && !node.querySelector(BLOCKS);
};

/** Text right beside a line is one, too. */
const wrapBeside = (line: HTMLElement, side: 'previousSibling' | 'nextSibling') => {
  const isBefore = side === 'previousSibling';
  const other = line.ownerDocument.createElement('div');
  for (let node = line[side]; node && !isBlock(node); node = line[side])
    other[isBefore ? 'prepend' : 'append'](node);
  const isSeen = other.textContent?.trim() || other.querySelector('br, img');
  if (isSeen) line[isBefore ? 'before' : 'after'](other);
};

/** The format of a line's text, as far as a paragraph leaves it to the text. */
const contentOf = (line: HTMLElement): HTMLElement => {
  const text = line.ownerDocument.createElement('span');
  const { fontWeight, fontStyle, textDecoration } = line.style;
  Object.assign(text.style, { fontWeight, fontStyle, textDecoration });
  text.append(...line.childNodes);
  return text;
};

/** Mail programs make each line a block. As paragraphs, the lines of an address would stand apart. */
export const joinLines = (body: HTMLElement) => {
  for (const line of [...body.querySelectorAll('div, p')].filter(isLine)) {
    wrapBeside(line, 'previousSibling');
    wrapBeside(line, 'nextSibling');
  }
  for (const first of [...body.querySelectorAll('div, p')].filter(isLine)) {
    if (!first.parentNode || !isLine(first.nextSibling)) continue;
    const paragraph = body.ownerDocument.createElement('p');
    first.before(paragraph);
    for (let next = paragraph.nextSibling; isLine(next); next = paragraph.nextSibling) {
      if (next !== first) paragraph.append(body.ownerDocument.createElement('br'));
      paragraph.append(contentOf(next));
      next.remove();
    }
  }
};

const isBreak = (node: Node | null): boolean =>
  node?.nodeName === 'BR' || (!isBlock(node) && node?.childNodes.length === 1 && isBreak(node.firstChild));

/** The block and those at its edge. What stands in a table keeps no distance outside. */
const atEdge = (block: Node, side: 'firstChild' | 'lastChild'): HTMLElement[] => {
  const inner = block.nodeName === 'TABLE' ? null : block[side];
  return [block as HTMLElement, ...(isBlock(inner) ? atEdge(inner!, side) : [])];
};

const keepsDistance =
  (side: 'marginTop' | 'marginBottom') =>
  ({ nodeName, style }: HTMLElement) =>
    style[side]
      ? Number.parseFloat(style[side]) > 0
      : /^(?:P|H\d|[OUD]L|BLOCKQUOTE|FIGURE|PRE|HR)$/.test(nodeName);

/** A line break between two blocks is an empty line, and so is each of several. */
const keepEmptyLines = (body: HTMLElement) => {
  for (const before of body.querySelectorAll<HTMLElement>(BLOCKS)) {
    const breaks: ChildNode[] = [];
    let after = before.nextSibling;
    for (; after && isBreak(after); after = after.nextSibling) breaks.push(after);
    // Between the entries of a list there is no place for a line.
    if (!breaks[0] || !isBlock(after) || /^[OU]L$/.test(before.parentNode!.nodeName)) continue;
    // Behind one that stands in a line, or beside it, the first only ends that line.
    if (/^inline|left|right/.test(before.style.display + before.style.cssFloat)) breaks.shift();
    const above = atEdge(before, 'lastChild');
    const below = atEdge(after!, 'firstChild');
    const isApart = above.some(keepsDistance('marginBottom')) || below.some(keepsDistance('marginTop'));
    const last = above.at(-1)!;
    const isHeading = /^H\d$/.test(last.nodeName);
    const isQuote = below.some(({ nodeName }) => nodeName === 'BLOCKQUOTE');
    const isTight = isHeading || isQuote || below.some(({ nodeName }) => nodeName === 'TABLE');
    // Whether it belongs to the text below or above. A heading may keep the distance of a paragraph.
    // Above a table, mails and word processors don't show the line break that ends a text.
    const isClose = isLine(after)
      ? !isHeading || Number.parseFloat(last.style.marginBottom) < 12
      : isLine(before) && isQuote && !isApart;
    // A snippet keeps this distance by itself, but hardly any below a heading and above a table or quote.
    if (!isApart && !isTight && !(isLine(before) && isLine(after))) breaks.shift();
    for (const br of breaks) {
      const line = body.ownerDocument.createElement('p');
      if (isClose) line.style.margin = '0px';
      br.replaceWith(line);
    }
  }
};

/** Whether nothing follows in its block. */
const isLastInBlock = (br: Node): boolean => {
  for (let at: Node | null = br; at; at = at.parentNode) {
    if (at.nextSibling) return isBlock(at.nextSibling);
    if (isBlock(at.parentNode)) return at.parentNode?.nodeName !== 'BODY';
  }
  return false;
};

/** The last line break before the end of a block shows nothing. LibreOffice writes two of them for a last empty line. */
export const dropLastBreaks = (body: HTMLElement, isLibreOffice: boolean) => {
  body.normalize();
  keepEmptyLines(body);
  for (const br of [...body.querySelectorAll('br')].filter(isLastInBlock)) {
    if (isLibreOffice && br.previousSibling?.nodeName === 'BR') br.previousSibling.remove();
    br.remove();
  }
};
