import { BLOCKS, isBlock } from './pastedBlocks.ts';

const PARAGRAPHS = 'p, h1, h2, h3, h4, h5, h6';

/** A cell has an alignment of its own in a snippet, too; that of a table says where it stands. */
const NOT_ITS_TEXT = /^(?:T[ABDHR]|COL)/;

const alignmentOf = (element: HTMLElement): string =>
  element.style.textAlign || element.getAttribute('align') || (element.tagName === 'CENTER' ? 'center' : '');

/** Texts from right to left begin there by themselves. */
const isUsual = (element: HTMLElement, textAlign: string): boolean =>
  textAlign === 'right' && element.closest<HTMLElement>('[dir]')?.dir === 'rtl';

/** Only paragraphs are aligned in a snippet; elsewhere whatever stands around them may say it, in old words, too. */
export const alignParagraphs = (body: HTMLElement) => {
  const aligned = body.querySelectorAll<HTMLElement>('[align], [style*="text-align"], center');
  // From the inside: what is nearest counts.
  for (const element of [...aligned].reverse()) {
    const textAlign = alignmentOf(element).toLowerCase();
    if (!/^(?:center|right)$/.test(textAlign) || !isBlock(element) || NOT_ITS_TEXT.test(element.tagName))
      continue;
    if (isUsual(element, textAlign)) element.style.textAlign = '';
    else if (element.matches(PARAGRAPHS)) element.style.textAlign = textAlign;
    else if (element.querySelector(BLOCKS)) {
      for (const inner of element.querySelectorAll<HTMLElement>(PARAGRAPHS))
        if (!alignmentOf(inner)) inner.style.textAlign = textAlign;
    } else {
      const paragraph = element.ownerDocument.createElement('p');
      paragraph.style.textAlign = textAlign;
      paragraph.append(...element.childNodes);
      element.append(paragraph);
    }
  }
};
