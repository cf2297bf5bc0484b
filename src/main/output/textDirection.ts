import { decodeHtmlEntities } from '#shared/snippet/htmlToPlainText.ts';
import { replaceTags } from '#shared/snippet/replaceMarkup.ts';

/** One character of Hebrew, Arabic or Syriac script, presentation forms included. */
export const RTL_STRONG_CHAR =
  /[\u0590-\u05FF\u0600-\u06FF\u0700-\u074F\u0750-\u077F\u08A0-\u08FF\uFB1D-\uFB4F\uFB50-\uFDFF\uFE70-\uFEFC]/;

type Direction = 'ltr' | 'rtl';

/** As its first letter is read; null for a text without letters. */
export const directionOf = (text: string): Direction | null => {
  const letter = /\p{L}/u.exec(text)?.[0];
  if (!letter) return null;
  return RTL_STRONG_CHAR.test(letter) ? 'rtl' : 'ltr';
};

const BLOCK = '(?:p|div|h[1-6]|li|ul|ol|blockquote|section|article|table|td|th)(?=[\\s/>])';
const PARAGRAPH = /^(?:p|h[1-6])$/i;
const TABLE = /^table$/i;
const BLOCK_START = new RegExp(`<(${BLOCK})([^>]*)>`, 'gi');
const PIECE = new RegExp(`<(/?)(${BLOCK})?[^>]*>|[^<]+`, 'gi');

/**
 * Beside right-to-left text each block says which way it begins, so that a single name turns no whole letter around.
 * `isRtl`: everything begins from the right. Only for HTML in which every "<" begins a whole tag.
 */
export const withOwnDirections = (html: string): { html: string; isRtl: boolean } => {
  /** Of each block, in the order in which they open. */
  const directions: (Direction | null)[] = [];
  /** Blocks that are open and had no letter yet. */
  let undecided: number[] = [];
  let isBegun = false;
  const found = new Set<Direction>();
  for (const [piece, closing, block] of html.matchAll(PIECE)) {
    if (block) {
      if (closing) undecided.pop();
      else undecided.push(directions.push(null) - 1);
      isBegun = false;
    }
    const direction = isBegun || piece.startsWith('<') ? null : directionOf(decodeHtmlEntities(piece));
    if (!direction) continue;
    for (const at of undecided) directions[at] = direction;
    undecided = [];
    isBegun = true;
    found.add(direction);
  }
  if (!found.has('rtl')) return { html, isRtl: false };

  const isRtl = !found.has('ltr');
  /** In which the columns of a table follow each other: a name in its first cell says nothing about them. */
  const [ofWhole] = found;
  const next = directions.values();
  const withDirection = (tag: string, name: string, attributes: string) => {
    const own = next.next().value ?? (isRtl ? 'rtl' : null);
    const direction = TABLE.test(name) ? ofWhole : own;
    if (!direction || /dir=/i.test(attributes)) return tag;
    // LibreOffice would begin the lines of such a paragraph at the left all the same.
    const isAligned = direction === 'ltr' || !PARAGRAPH.test(name) || /align/i.test(attributes);
    return `<${name} dir="${direction}"${isAligned ? '' : ' align="right"'}${attributes}>`;
  };
  return { html: replaceTags(html, BLOCK_START, withDirection), isRtl };
};
