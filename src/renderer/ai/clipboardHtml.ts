/** Prepares what other applications put on the clipboard as HTML. It is only ever parsed where nothing runs. */

import { joinSourceLines } from '#renderer/snippets/editor/sourceLines.ts';
import { escapeMarkup } from '#shared/snippet/escapeMarkup.ts';
import { withWrittenBlanks } from '#shared/snippet/writtenBlanks.ts';

const parseFragment = (html: string): DocumentFragment => {
  const template = document.createElement('template');
  template.innerHTML = html;
  return template.content;
};

const htmlOf = (nodes: DocumentFragment): string => {
  const box = document.createElement('template');
  box.content.append(nodes);
  return box.innerHTML.trim();
};

const withoutFragmentMarks = (html: string) => html.replace(/<!--(?:Start|End)Fragment-->/gi, '');

const inParagraph = (html: string) =>
  html && !/<(?:p|div|h[1-6]|ul|ol|li|blockquote|pre)\b/i.test(html) ? `<p>${html}</p>` : html;

/** A selection never gets lost over a fault in its preparation. */
const guarded =
  (name: string, prepare: (html: string) => string, fallback: (html: string) => string) =>
  (html: string): string => {
    if (!html?.trim()) return '';
    try {
      return prepare(html);
    } catch (error) {
      console.error(`[${name}]`, error);
      return fallback(html);
    }
  };

const STYLED: [tag: string, isStyled: (style: string) => boolean][] = [
  [
    'strong',
    (style) => {
      const weight = /font-weight:\s*(\w+)/i.exec(style)?.[1]?.toLowerCase() ?? '';
      return ['bold', 'bolder'].includes(weight) || Number(weight) >= 600;
    },
  ],
  ['em', (style) => /font-style:\s*(?:italic|oblique)/i.test(style)],
  ['u', (style) => /text-decoration(?:-line)?:[^;]*underline/i.test(style)],
];

const wrapChildren = (element: Element, tag: string) => {
  if (element.childNodes.length === 1 && element.firstElementChild?.localName === tag) return;
  const wrapper = document.createElement(tag);
  wrapper.append(...element.childNodes);
  element.append(wrapper);
};

/** For the preview: what is bold, italic or underlined by its style becomes so by its element. */
export const normalizeClipboardHtmlForPreview = guarded(
  'normalizeClipboardHtmlForPreview',
  (html) => {
    const fragment = parseFragment(withoutFragmentMarks(html));
    for (const script of fragment.querySelectorAll('script')) script.remove();
    joinSourceLines(fragment);
    for (const paragraph of fragment.querySelectorAll('p')) {
      for (const space of ['margin', 'padding'] as const) {
        const isOwn = paragraph.getAttribute('style')?.includes(`${space}:`) || paragraph.style[space];
        if (!isOwn) paragraph.style[space] = '0';
      }
    }
    for (const element of fragment.querySelectorAll('[style]')) {
      const style = element.getAttribute('style') ?? '';
      for (const [tag, isStyled] of STYLED) if (isStyled(style)) wrapChildren(element, tag);
    }
    return inParagraph(htmlOf(fragment));
  },
  (html) => html,
);

/** For the AI: the document's body as it is, its styles in front. */
export const reduceToBody = guarded(
  'reduceToBody',
  (html) => {
    const bare = withoutFragmentMarks(html).replace(/<!--[\s\S]*?-->|<!doctype[^>]*>|<\?xml[^>]*>/gi, '');
    const { head, body } = new DOMParser().parseFromString(bare, 'text/html');
    for (const element of body.querySelectorAll('meta, script')) element.remove();
    joinSourceLines(body);
    const styles = Array.from(head.querySelectorAll('style'), (style) => style.outerHTML);
    return styles.join('') + body.innerHTML;
  },
  (html) => html,
);

const BLOCKS = ['p', 'li', 'blockquote', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'tr'];
const INNER_BLOCKS = [...BLOCKS, 'pre'].join(',');

const isBlock = (element: Element) =>
  BLOCKS.includes(element.localName) || (element.localName === 'div' && !element.querySelector(INNER_BLOCKS));

const endLine = (text: string) => (text.endsWith('\n') ? text : `${text}\n`);

const ENTRY_INDENT = '    ';

/** Where a block begins: on a line of its own, an entry of an inner list further in. A cell follows the tab before it. */
const startLine = (block: Element, before: string): string => {
  const line = before.slice(before.lastIndexOf('\n') + 1);
  const text = line.trim() && !line.endsWith('\t') ? `${before}\n` : before;
  if (block.localName !== 'li') return text;
  let depth = 0;
  for (let outer = block.parentElement?.closest('li'); outer; outer = outer.parentElement?.closest('li'))
    depth += 1;
  return text + ENTRY_INDENT.repeat(depth);
};

const readText = (node: Node, before: string): string => {
  if (node.nodeType === Node.TEXT_NODE) return before + (node.nodeValue ?? '');
  const element = node as Element;
  if (element.localName === 'br') return `${before}\n`;
  if (element.localName === 'style') return before;
  if (element.localName === 'pre') return endLine(startLine(element, before) + element.textContent);
  const isOwnLine = isBlock(element);
  const start = isOwnLine ? startLine(element, before) : before;
  let text = start;
  for (const child of element.childNodes) {
    if (child.nodeType === Node.COMMENT_NODE) continue;
    text = readText(child, text);
  }
  const isCell = element.localName === 'td' || element.localName === 'th';
  if (isCell && element.nextElementSibling) return `${text.replace(/\n$/, '')}\t`;
  if (!isOwnLine) return text;
  // An empty block is an empty line.
  return text === start ? `${text}\n` : endLine(text);
};

/** The text with its line breaks; table cells are set apart by tabs. */
export const textFromHtml = (html: string): string => {
  if (!html) return '';
  try {
    const source = html.replace(/\r\n?/g, '\n').replace(/&nbsp;|\u00a0/g, ' ');
    const fragment = parseFragment(source);
    joinSourceLines(fragment);
    return readText(fragment, '');
  } catch {
    return html.replace(/<[^>]*>/g, '');
  }
};

export const textAsParagraphs = (text: string): string =>
  text
    .split('\n')
    .map((line) => (line.trim() ? `<p>${withWrittenBlanks(escapeMarkup(line))}</p>` : '<p><br></p>'))
    .join('');
