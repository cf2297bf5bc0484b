/** Makes of another program's HTML what the user saw there, without what that program needed for itself. */
import { alignParagraphs } from './alignParagraphs.ts';
import { withOwnName } from './fonts.ts';
import { officeLists } from './officeLists.ts';
import { BLOCKS, isAtEdge, isBlock } from './pastedBlocks.ts';
import { joinSourceLines } from './sourceLines.ts';

const NOT_CONTENT = 'head, title, meta, link, style, script, noscript, template, object, iframe, svg, xml';
const INK_OR_PAPER = /^(?:black|white|windowtext|window|transparent|rgba\(0, 0, 0, 0\))$/i;
/** Colours that differ this little in red, green and blue look grey. */
const MOST_COLOUR = 24;

/**
 * Nearly black, or nearly white, is what text and page have that nobody coloured. Kept, it would be dark on dark in
 * the other theme, and white on white in somebody's mail.
 */
const isUncoloured = (colour: string): boolean => {
  if (INK_OR_PAPER.test(colour)) return true;
  const hex = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(colour)?.slice(1);
  const parts = hex?.map((part) => Number.parseInt(part, 16)) ?? colour.match(/[\d.]+/g)?.map(Number) ?? [];
  const [red = Number.NaN, green = 0, blue = 0] = parts;
  const most = Math.max(red, green, blue);
  const least = Math.min(red, green, blue);
  return most - least <= MOST_COLOUR && (most < 100 || least > 200);
};

const EMOJIS = /^[\p{RGI_Emoji}\p{Extended_Pictographic}]+$/v;

const FONT_SIZES = ['10px', '13px', '16px', '18px', '24px', '32px', '48px'];

/** A browser wraps a copied text in what it looks like: also in the page's own font, which nobody chose. */
const isLookOfPage = ({ style }: HTMLElement) => style.getPropertyPriority('display') === 'important';

/** Sizes are chosen in pixels here. */
const inPixels = (size: string): string => {
  const pixels = size.endsWith('pt') ? (Number.parseFloat(size) * 4) / 3 : Number.NaN;
  return Number.isInteger(pixels) ? `${pixels}px` : size;
};

/** Old word processors still format with "font". */
const fontToSpan = (font: HTMLElement) => {
  const span = font.ownerDocument.createElement('span');
  span.style.cssText = font.style.cssText;
  const face = font.getAttribute('face');
  if (face) span.style.fontFamily ||= withOwnName(face);
  span.style.color ||= font.getAttribute('color') ?? '';
  span.style.fontSize ||= FONT_SIZES[Number(font.getAttribute('size')) - 1] ?? '';
  span.append(...font.childNodes);
  font.replaceWith(span);
};

/** Where the text is pasted next, they show only as elements. */
const breakLines = (text: Text) => {
  const lines = text.data.split(/\r\n?|\n/);
  // The last one before the end of a block shows nothing.
  if (lines.at(-1) === '' && isAtEdge(text, 'nextSibling')) lines.pop();
  const nodes = lines.flatMap((line, index) =>
    index ? [text.ownerDocument.createElement('br'), line] : line,
  );
  text.replaceWith(...nodes);
};

const commentsIn = (root: Node): Comment[] => {
  const walker = root.ownerDocument!.createTreeWalker(root, NodeFilter.SHOW_COMMENT);
  const comments: Comment[] = [];
  while (walker.nextNode()) comments.push(walker.currentNode as Comment);
  return comments;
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
const joinLines = (body: HTMLElement) => {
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

/** Whether nothing follows in its block. */
const isLastInBlock = (br: Node): boolean => {
  for (let at: Node | null = br; at; at = at.parentNode) {
    if (at.nextSibling) return isBlock(at.nextSibling);
    if (isBlock(at.parentNode)) return at.parentNode?.nodeName !== 'BODY';
  }
  return false;
};

/** The last line break before the end of a block shows nothing. LibreOffice writes two of them for a last empty line. */
const dropLastBreaks = (body: HTMLElement, isLibreOffice: boolean) => {
  body.normalize();
  for (const br of [...body.querySelectorAll('br')].filter(isLastInBlock)) {
    if (isLibreOffice && br.previousSibling?.nodeName === 'BR') br.previousSibling.remove();
    br.remove();
  }
};

/** Parsed in a document of its own, in which nothing loads and nothing runs. */
export const cleanPastedHtml = (html: string): HTMLElement => {
  const { head, body } = new DOMParser().parseFromString(html, 'text/html');
  const isLibreOffice = head.querySelector('meta[name="generator"][content^="LibreOffice"]') !== null;
  officeLists(body);
  for (const element of body.querySelectorAll(NOT_CONTENT)) element.remove();
  // Office's mark for the end of a paragraph.
  for (const end of body.querySelectorAll('o\\:p')) if (!end.textContent?.trim()) end.remove();
  for (const br of body.querySelectorAll('br.Apple-interchange-newline')) br.remove();
  for (const comment of commentsIn(body)) comment.remove();
  for (const font of body.querySelectorAll('font')) fontToSpan(font);
  // Messengers show pictures in place of emojis.
  for (const picture of body.querySelectorAll('img'))
    if (EMOJIS.test(picture.alt)) picture.replaceWith(picture.alt);
  for (const element of body.querySelectorAll<HTMLElement>('[style]')) {
    if (isLookOfPage(element)) Object.assign(element.style, { fontFamily: '', fontSize: '' });
    if (element.style.fontSize) element.style.fontSize = inPixels(element.style.fontSize);
    for (const part of ['color', 'backgroundColor'] as const) {
      if (isUncoloured(element.style[part])) element.style[part] = '';
    }
  }
  // A table of a snippet is as wide as its text.
  for (const column of body.querySelectorAll('col')) column.removeAttribute('width');
  alignParagraphs(body);
  joinSourceLines(body, breakLines);
  dropLastBreaks(body, isLibreOffice);
  joinLines(body);
  return body;
};
