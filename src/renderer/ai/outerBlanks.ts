import type { AnswerText } from './segments.ts';

const BLOCKS = 'p, div, li, h1, h2, h3, h4, h5, h6, blockquote, pre, td, th';

const textsOf = (root: Node): Text[] => {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode())
    if (walker.currentNode.parentNode?.nodeName !== 'STYLE') texts.push(walker.currentNode as Text);
  return texts;
};

const emptied = (texts: Text[]) => {
  for (const text of texts) text.data = '';
};

const unbreakable = (blanks: string) => blanks.replaceAll(' ', '\u00a0');

/**
 * The blank that was marked along with a word. HTML hardly tells of it, since none shows at the edge of a text; the marked
 * plain text does. Without it the answer would grow together with its neighbours.
 */
export const withOuterBlanks = (answer: AnswerText, marked: string): AnswerText => {
  const before = /^[ \u00a0]+/.exec(marked)?.[0];
  const after = /(?<![ \u00a0])[ \u00a0]+$/.exec(marked)?.[0];
  if (!before && !after) return answer;
  const box = document.createElement('template');
  box.innerHTML = answer.html;
  const texts = textsOf(box.content);
  const isWritten = ({ data }: Text) => data.trim() !== '';
  const first = texts.find(isWritten);
  const last = texts.findLast(isWritten);
  if (!first || !last) return answer;
  let { text } = answer;
  // The plain text of a list begins with its indentation.
  if (before && !first.parentElement?.closest('li')) {
    emptied(texts.slice(0, texts.indexOf(first)));
    // LibreOffice drops ordinary blanks here.
    first.data = unbreakable(before) + first.data.trimStart();
    text = before + text.trimStart();
  }
  if (after) {
    emptied(texts.slice(texts.indexOf(last) + 1));
    // Chromium drops ordinary ones behind several paragraphs.
    const isLine = box.content.querySelectorAll(BLOCKS).length < 2;
    last.data = last.data.trimEnd() + (isLine ? after : unbreakable(after));
    text = text.trimEnd() + after;
  }
  return { html: box.innerHTML, text };
};
