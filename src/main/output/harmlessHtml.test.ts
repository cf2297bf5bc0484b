import { expect, test } from 'vitest';
import { harmlessHtml } from './harmlessHtml.ts';

test.each([
  '<p style="text-align: center">a <strong>b</strong><br>c</p>',
  `<p><span style="color: rgb(1, 2, 3); font-family: 'Segoe UI'">x</span> 1 &lt; 2 &amp; "y"</p>`,
  '<a href="https://a.b/c?d=1&amp;e=2">x</a><a href="mailto:a@b.c">x</a><a href="a.b/c">x</a>',
  '<img src="data:image/png;base64,AA==" width="3">',
  '<table><tbody><tr><td colspan="2">1</td></tr></tbody></table>',
  '<meta charset="utf-8"><b id="docs-internal-guid-1a">x</b>',
  '<html><body><!--StartFragment-->x<!--EndFragment--></body></html>',
])('what the editor shows stays: %s', (html) => {
  expect(harmlessHtml(html)).toBe(html);
});

test.each([
  ['a<img src="https://a.b/c.png">b', 'ab'],
  ['a<script>fetch("https://a.b")</script>b', 'ab'],
  ['a<SCRIPT >x</SCRIPT\n>b<script>x', 'ab'],
  ['<p onclick="x()" class="y">a</p>', '<p>a</p>'],
  ['<a href="java&#115;cript:x()">a</a><a href=" javascript:x">b</a>', '<a>a</a><a>b</a>'],
  ['<a href="&#106;avascript:x()">a</a>', '<a>a</a>'],
  ['<p style="color: red; background: url(https://a.b)">a</p>', '<p style="color: red">a</p>'],
  ['<p style="background: u\\72l(x)">a</p><p style="background: image-set(x)">b</p>', '<p>a</p><p>b</p>'],
  ['<p title="<img src=https://a.b>">a</p>', '<p title="&lt;img src=https://a.b>">a</p>'],
  ['<iframe src="https://a.b"><p>x</p></iframe>a', 'a'],
  ['<svg><a href="x"/><image href="https://a.b"/></svg>a', 'a'],
  ['<link rel="stylesheet" href="https://a.b"><base href="https://a.b">a', 'a'],
  ['<!-- <img src="https://a.b"> -->a<!--><img src="https://a.b">', 'a'],
  ['a < b <3 <', 'a &lt; b &lt;3 &lt;'],
  ['a<img title="', 'a'],
  ["<img title='\"' src=https://a.b>a", 'a'],
  ['<img/src="https://a.b"/onerror=x>a', 'a'],
])('what it hides does not get through: %s', (html, left) => {
  expect(harmlessHtml(html)).toBe(left);
});
