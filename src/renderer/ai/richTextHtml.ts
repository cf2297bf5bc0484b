import { hasIDESyntaxHighlighting } from './codeHtml.ts';
import { readsAsProse } from './readsAsProse.ts';

/** What office programs, mail, chat, blogs and wikis leave in their HTML. */
const EDITOR_MARKS = [
  /mso-|xmlns:(?:o|w|m|v|office|text|draw)=|<o:p>|<\/?[wv]:|class="mso|mso(?:normal|list|title)/i,
  /urn:schemas-microsoft-com|<o:officedocumentsettings/i,
  /docs-internal-guid|google-docs|\bid="docs-internal/i,
  /gmail_(?:quote|signature|extra|default)|<div\b[^>]*class="[^"]*gmail|yahoo-style-wrap|ymail/i,
  /apple-(?:mail|webkit|interchange-newline)/i,
  /data-stringify-type|data-(?:team|channel)-id|class="[^"]*c-mrkdwn/i,
  /class="[^"]*wp-block|data-wp-|wp-caption/i,
  /data-block-id|notion-|class="[^"]*notion|ac:structured-macro|atlassian|confluence/i,
];

const family = (names: string) => new RegExp(String.raw`font-family:\s*(?:["']|&quot;)?(?:${names})\b`, 'i');
const TEXT_FONT = family(
  'arial|times|helvetica|georgia|verdana|tahoma|trebuchet|calibri|cambria|segoe|roboto|lato|noto|inter|serif|sans-serif|open\\s*sans',
);
const CODE_FONT = family(
  'monospace|courier|consolas|menlo|monaco|jetbrains|hack|inconsolata|fira\\s*code|source\\s*code',
);
const TEXT_TAG = /<(?:b|strong|i|em|u|s|strike|font|p|div|br|ul|ol|li|table|tr|td|th|h[1-6]|blockquote)\b/i;

const count = (html: string, pattern: RegExp) => html.match(pattern)?.length ?? 0;

/** Copied from a program in which people format texts, so that its fonts and sizes mean something. */
export const isRichTextEditor = (html: string): boolean => {
  if (!html) return false;
  if (EDITOR_MARKS.some((mark) => mark.test(html))) return true;
  const hasCodeFont = CODE_FONT.test(html);
  if (TEXT_FONT.test(html) && !hasCodeFont) return true;
  if (!TEXT_TAG.test(html)) return false;
  const isFullOfStyles = count(html, /<span\b/gi) > 5 && count(html, /\bstyle="/gi) > 5;
  if (isFullOfStyles && !hasIDESyntaxHighlighting(html)) return true;
  if (hasCodeFont || !html.includes('<!--StartFragment-->')) return false;
  const text = html
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  return text.length > 20 && readsAsProse(text);
};
