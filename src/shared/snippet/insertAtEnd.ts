import { lastUnit } from './htmlTail.ts';
import { writtenOn } from './writtenBlanks.ts';

const BLOCKS = new Set(
  'p div li ul ol h1 h2 h3 h4 h5 h6 blockquote pre section article body html'.split(' '),
);

/** Inside the text's last block, where what is typed on belongs. Behind a pasted table the caret stands below it. */
const endOfLastBlock = (html: string): number => {
  let end = html.length;
  let at = end;
  while (at > 0) {
    const { kind, start, tag } = lastUnit(html, at);
    const isBlank = at - start === 1 && (kind === 'space' || kind === 'tab' || kind === 'lineBreak');
    if (kind === 'closingTag' && BLOCKS.has(tag)) end = start;
    else if (!isBlank) break;
    at = start;
  }
  return end;
};

/** HTML with a text behind its last one. */
export const insertAtEnd = (html: string, text: string): string => {
  const end = endOfLastBlock(html);
  return html.slice(0, end) + writtenOn(text) + html.slice(end);
};
