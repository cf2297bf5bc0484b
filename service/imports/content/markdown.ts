/** The marks that people put into snippets, as HTML. Everything else stays text. */
import { escapeMarkup } from '#shared/snippet/escapeMarkup.ts';

const INLINE: [RegExp, string][] = [
  [/`([^`\n]+)`/g, '<code>$1</code>'],
  [/\*\*([^*\n]+)\*\*/g, '<strong>$1</strong>'],
  [/\*([^*\s][^*\n]*)\*/g, '<em>$1</em>'],
  [/(?<![\p{L}\p{N}_])_([^_\n]+)_(?![\p{L}\p{N}_])/gu, '<em>$1</em>'],
  [/~~([^~\n]+)~~/g, '<s>$1</s>'],
  [/\[([^[\]\n]+)\]\((https?:[^()\s]+|mailto:[^()\s]+)\)/g, '<a href="$2">$1</a>'],
];

const inline = (text: string) =>
  INLINE.reduce((html, [mark, by]) => html.replace(mark, by), escapeMarkup(text));

const list = (tag: string, lines: string[]) =>
  `<${tag}>${lines.map((line) => `<li><p>${inline(line.replace(/^\s*(?:[-*+]|\d{1,9}[.)])\s+/, ''))}</p></li>`).join('')}</${tag}>`;

const block = (text: string): string => {
  const lines = text.split('\n');
  const [, signs, title] = /^(#{1,6})\s+(.*)$/.exec(text) ?? [];
  if (signs) return `<h${signs.length}>${inline(title!)}</h${signs.length}>`;
  if (lines.every((line) => /^\s*[-*+]\s/.test(line))) return list('ul', lines);
  if (lines.every((line) => /^\s*\d{1,9}[.)]\s/.test(line))) return list('ol', lines);
  return `<p>${lines.map((line) => inline(line.trim())).join('<br>')}</p>`;
};

export const markdownToHtml = (text: string): string =>
  text
    .replace(/\r\n?/g, '\n')
    .replace(/^#{1,6}\s.*$/gm, '\n$&\n')
    .split(/\n\s*\n/)
    .filter((piece) => piece.trim())
    .map((piece) => block(piece.replace(/^\n+|\n+$/g, '')))
    .join('');
