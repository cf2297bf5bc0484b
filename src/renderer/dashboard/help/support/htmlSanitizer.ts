/** Cleans what one person wrote before another, who may hold more rights, sees it. */
import sanitizeHtml from 'sanitize-html';

const COLOR = [
  /^#(?:0x)?[0-9a-f]+$/i,
  /^rgb\(\s*\d{1,3}\s*,\s*\d{1,3}\s*,\s*\d{1,3}\s*\)$/,
  /^rgba\(\s*\d{1,3}\s*,\s*\d{1,3}\s*,\s*\d{1,3}\s*,\s*[\d.]+\s*\)$/,
];
const NUMBER = String.raw`\d+(?:\.\d+)?`;
const RESETS = 'inherit|initial|unset';

const STYLES = {
  color: COLOR,
  'background-color': [...COLOR, /^(?:transparent|inherit|initial|unset)$/],
  'text-align': [/^(?:left|right|center|justify)$/],
  'font-size': [new RegExp(`^${NUMBER}(?:px|em|%|rem|pt|pc|ex|ch|vw|vh|vmin|vmax)$`, 'i')],
  'font-weight': [/^(?:normal|bold|bolder|lighter|\d{1,3})$/],
  'font-style': [/^(?:normal|italic|oblique)$/],
  'text-decoration': [
    /^(?:none|underline|line-through|overline|underline\s+line-through|line-through\s+underline)$/,
  ],
  'font-family': [/./],
  'line-height': [new RegExp(`^(?:${NUMBER}|normal|${RESETS})$`)],
  'letter-spacing': [new RegExp(`^(?:${NUMBER}(?:px|em|%)?|normal|${RESETS})$`)],
  'text-indent': [new RegExp(`^${NUMBER}(?:px|em|%|rem|pt)$`)],
};

const OPTIONS: sanitizeHtml.IOptions = {
  allowedTags: [
    ...['p', 'br', 'strong', 'em', 'u', 'b', 'i', 's', 'strike', 'span', 'div', 'blockquote', 'pre', 'code'],
    ...['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'ul', 'ol', 'li', 'a', 'img'],
  ],
  allowedAttributes: {
    a: ['href', 'rel', 'target'],
    img: ['src', 'alt', 'width', 'height'],
    '*': ['style', 'class'],
  },
  allowedSchemes: [],
  allowedSchemesByTag: { a: ['http', 'https', 'data'], img: ['data'] },
  // In a page that is a file, "//host/picture" is a file on that host: Windows would log on to it.
  allowProtocolRelative: false,
  allowedStyles: { '*': STYLES },
  // Far beyond any text, and before a browser stumbles.
  nestingLimit: 100,
};

export const htmlSanitizer = {
  sanitize: (html: string): string => sanitizeHtml(html, OPTIONS),
};
