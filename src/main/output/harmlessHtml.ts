/**
 * Snippets come from other people too, and what they hold lands in the pages of other applications. Only what the
 * editor shows gets through: each tag is written anew from these lists, and whatever else looks like one becomes text.
 */
const TAGS = new Set(
  (
    'html head body p div span br hr strong b em i u s strike del ins sub sup small mark font center a ' +
    'h1 h2 h3 h4 h5 h6 ul ol li blockquote pre code table caption colgroup col thead tbody tfoot tr th td img'
  ).split(' '),
);
/** Gone with all that stands in them. */
const DROPPED = new Set(
  (
    'script style title iframe object embed noscript template svg math textarea select xmp noembed noframes ' +
    'plaintext audio video canvas applet frameset'
  ).split(' '),
);
const PLAIN_ATTRIBUTES = new Set(
  'alt title width height colspan rowspan align valign dir lang start type color face size border cellpadding cellspacing bgcolor'.split(
    ' ',
  ),
);

const ADDRESS = /^\s*(?:(?:https?|ftps?|mailto|tel|callto|sms|cid|xmpp):|[\w.%-]*(?:[/?#]|$))/i;
/** The mark by which online word processors know their own text. */
const OWN_MARK = /^docs-internal-guid[\w-]*$/;
const FRAGMENT_MARK = /^<!--(?:Start|End)Fragment-->/;

/** Such as "url(…)", which would ask a server; colours and sizes are harmless. */
const CALLS = /(?<!\b(?:rgba?|hsla?|calc))\(/i;
const STRANGE_PROPERTY = /^\s*(?:position|behavior|-moz-binding|content|z-index)\b/i;

const harmlessStyle = (style: string): string => {
  const plain = style.replaceAll(/&quot;|&#3[49];/g, "'");
  // With escapes or comments in it, a style could hide anything.
  if (/[&\\@]|\/\*/.test(plain)) return '';
  return plain
    .split(';')
    .filter((rule) => rule.trim() && !CALLS.test(rule) && !STRANGE_PROPERTY.test(rule))
    .join(';');
};

const harmlessValue = (tag: string, name: string, value: string): string | null => {
  if (name === 'style') return harmlessStyle(value) || null;
  if (name === 'href') return tag === 'a' && ADDRESS.test(value) ? value : null;
  if (name === 'src') return tag === 'img' && /^data:image\//i.test(value) ? value : null;
  if (name === 'id') return OWN_MARK.test(value) ? value : null;
  return PLAIN_ATTRIBUTES.has(name) ? value : null;
};

const ATTRIBUTE = /([^\s"'>/=]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+)))?/g;

const attributesOf = (tag: string, written: string): string => {
  let attributes = '';
  const seen = new Set<string>();
  for (const [, given = '', double, single, bare] of written.matchAll(ATTRIBUTE)) {
    const name = given.toLowerCase();
    const value = harmlessValue(tag, name, double ?? single ?? bare ?? '');
    if (value === null || seen.has(name)) continue;
    seen.add(name);
    attributes += ` ${name}="${value.replaceAll('"', '&quot;').replaceAll('<', '&lt;')}"`;
  }
  return attributes;
};

/** The place behind the tag that begins at `from`; a ">" in quotes doesn't end it. Null when nothing does. */
const endOfTag = (html: string, from: number): number | null => {
  const stops = /["'>]/g;
  stops.lastIndex = from;
  for (let stop = stops.exec(html); stop; stop = stops.exec(html)) {
    if (stop[0] === '>') return stops.lastIndex;
    const closing = html.indexOf(stop[0], stops.lastIndex);
    if (closing < 0) return null;
    stops.lastIndex = closing + 1;
  }
  return null;
};

const META = /^<meta\s+charset\s*=\s*["']?([\w-]+)["']?\s*\/?>$/i;

const harmlessTag = (tag: string, closing: string, name: string): string => {
  const charset = META.exec(tag)?.[1];
  if (charset) return `<meta charset="${charset}">`;
  if (!TAGS.has(name)) return '';
  if (closing) return `</${name}>`;
  const attributes = attributesOf(name, tag.slice(name.length + 1, -1));
  return name === 'img' && !attributes.includes(' src=') ? '' : `<${name}${attributes}>`;
};

export const harmlessHtml = (html: string): string => {
  let result = '';
  let at = 0;
  for (let start = html.indexOf('<'); start >= 0; start = html.indexOf('<', at)) {
    result += html.slice(at, start);
    const [, closing = '', given = ''] = /^<(\/?)([a-z][a-z0-9]*)/i.exec(html.slice(start, start + 24)) ?? [];
    const name = given.toLowerCase();
    if (name) {
      const end = endOfTag(html, start + 1 + closing.length + name.length);
      // No application shows what follows a tag without an end.
      if (end === null) return result;
      result += harmlessTag(html.slice(start, end), closing, name);
      at = end;
      if (!closing && DROPPED.has(name)) {
        const closes = new RegExp(`</${name}(?=[\\s/>])`, 'gi');
        closes.lastIndex = end;
        const found = closes.exec(html);
        if (!found) return result;
        at = found.index;
      }
    } else if (/^<[!?/]/.test(html.slice(start, start + 2))) {
      const mark = FRAGMENT_MARK.exec(html.slice(start, start + 24))?.[0];
      const end = html.startsWith('<!--', start)
        ? html.indexOf('-->', start + 2) + 2
        : html.indexOf('>', start);
      if (end < start + 2) return result;
      result += mark ?? '';
      at = end + 1;
    } else {
      result += '&lt;';
      at = start + 1;
    }
  }
  return result + html.slice(at);
};
