import { expect, test } from 'vitest';
import { htmlSanitizer } from './htmlSanitizer.ts';

test.each([
  ['<p>a<script>alert(1)</script>b</p>', '<p>ab</p>'],
  ['<STYLE>p{}</STYLE><textarea>x</textarea><B>y</B>', '<b>y</b>'],
  ['<form action="https://x"><input><table><td>kept</td></table></form>', 'kept'],
  ['<p onclick="x()" id="root" class="fixed">a</p>', '<p class="fixed">a</p>'],
  ['<a href="mailto:a@b.c">a</a>', '<a>a</a>'],
  ['<a href="java\nscript:alert(1)">a</a>', '<a>a</a>'],
  [
    '<a href="https://a.b" target="_blank" rel="noopener">a</a>',
    '<a href="https://a.b" target="_blank" rel="noopener">a</a>',
  ],
  ['<a href="page">a</a>', '<a href="page">a</a>'],
  ['<img src="https://a.b/c.png" alt="d" onerror="x()">', '<img alt="d" />'],
  ['<img src="data:image/png;base64,AA==">', '<img src="data:image/png;base64,AA==" />'],
  ...[
    '//host/a',
    '\\\\host\\a',
    '/\\host/a',
    ' //host/a',
    '/\t/host/a',
    '\u0001//host/a',
    'file://host/a',
  ].map((src) => [`<img src="${src}">`, '<img />']),
  [
    '<svg><a href="https://a.b"><style><img src=x onerror=alert(1)></style></a></svg>',
    '<a href="https://a.b"></a>',
  ],
])('%s', (html, clean) => expect(htmlSanitizer.sanitize(html)).toBe(clean));

const styled = (style: string) =>
  /style="(.*)"/.exec(htmlSanitizer.sanitize(`<p style="${style}">a</p>`))?.[1] ?? '';

test.each([
  ['color: #FF0000', true],
  ['color: red', false],
  ['color: rgb( 1 , 22,333 )', true],
  ['color: rgba(1,2,3,0.5)', true],
  ['background-color: transparent', true],
  ['background-color: url(https://a.b)', false],
  ['background: url(https://a.b)', false],
  ['font-size: 12px', true],
  ['font-size: 1.5EM', true],
  ['font-size: 12', false],
  ['font-weight: 700', true],
  ['font-weight: Bold', false],
  ['text-decoration: underline line-through', true],
  ['font-family: Lato, sans-serif', true],
  ['line-height: 1.5', true],
  ['line-height: 20px', false],
  ['letter-spacing: 2px', true],
  ['letter-spacing: -2px', false],
  ['text-indent: 2em', true],
  ['position: fixed', false],
  ['inset: 0', false],
])('the style "%s" stays: %s', (style, stays) => expect(styled(style) !== '').toBe(stays));

test('endless nesting becomes flat', () => {
  const clean = htmlSanitizer.sanitize(`${'<div>'.repeat(5000)}deep${'<b>x'.repeat(5000)}`);
  expect(clean.match(/<div>/g)).toHaveLength(100);
  expect(clean).toContain('deep');
});
