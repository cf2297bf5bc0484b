const HEX_COLOUR = String.raw`color:\s*#[0-9a-f]{3,8}`;
const COLOURED_SPAN = new RegExp(
  String.raw`<span\b[^>]*\bstyle="[^"]*${HEX_COLOUR}[^"]*"[^>]*>[^<]{1,80}</span>`,
  'gi',
);
const HIGHLIGHTER_CLASS = /\bclass="(?:[^"]*\s)?(?:hljs|token|cm-|mtk\d|pl-[a-z]|syntax-|codemirror|shiki)/i;
const CODE_FONT =
  /font-family:\s*(?:["']|&quot;)?(?:monospace|consolas|menlo|monaco|courier|jetbrains|fira\s*code)/i;

/** True when `later` is found somewhere behind `first`. */
const inOrder = (html: string, ...patterns: RegExp[]): boolean => {
  let rest = html;
  return patterns.every((pattern) => {
    const found = pattern.exec(rest);
    if (found) rest = rest.slice(found.index + found[0].length);
    return found !== null;
  });
};

/** Copied from a code editor or a highlighter: its colours are no formatting that anybody wants to keep. */
export const hasIDESyntaxHighlighting = (html: string): boolean => {
  if (!html) return false;
  if (HIGHLIGHTER_CLASS.test(html) || /<(?:pre|code)\b[^>]*\sdata-lang(?:uage)?\b/i.test(html)) return true;
  const editorLine = new RegExp(String.raw`<div\b[^>]*\bstyle="[^"]*${HEX_COLOUR}`, 'i');
  if (inOrder(html, editorLine, /<span\b[^>]*\bstyle="(?=[^"]*#)[^"]*color:/i)) return true;
  const spans = html.match(COLOURED_SPAN) ?? [];
  if (spans.length > 5 && spans.join('').length / spans.length < 150) return true;
  if (inOrder(html, /<pre\b/i, /<code\b/i, /<span\b[^>]*\bstyle="[^"]*color:/i)) return true;
  return spans.length > 3 && CODE_FONT.test(html);
};
