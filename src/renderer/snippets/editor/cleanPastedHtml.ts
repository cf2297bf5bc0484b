/** Makes of another program's HTML what the user saw there, without what that program needed for itself. */
import { alignParagraphs } from './alignParagraphs.ts';
import { dropDocumentFonts } from './documentFonts.ts';
import { withOwnName } from './fonts.ts';
import { officeLists } from './officeLists.ts';
import { breakLines, dropLastBreaks, joinLines } from './pastedLines.ts';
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

const commentsIn = (root: Node): Comment[] => {
  const walker = root.ownerDocument!.createTreeWalker(root, NodeFilter.SHOW_COMMENT);
  const comments: Comment[] = [];
  while (walker.nextNode()) comments.push(walker.currentNode as Comment);
  return comments;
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
  if (isLibreOffice) dropDocumentFonts(body);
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
