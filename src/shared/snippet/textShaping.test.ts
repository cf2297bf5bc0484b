import { describe, expect, test } from 'vitest';
import { appendExpansionPunctuation, appendExpansionPunctuationHtml } from './expansionPunctuation.ts';
import { decodeHtmlEntities, regexHtmlToPlainText } from './htmlToPlainText.ts';
import { analyzeTrailingSpaces, sameSnippetHtml, withTrailingSpaces } from './trailingSpaces.ts';

test.each([
  ['&amp;lt;', '&lt;'],
  ['&#38;lt; &#x26;#65;', '&lt; &#65;'],
  ['&#0;&#x110000;&#x1F600;', '&#0;&#x110000;\u{1F600}'],
  ['a&#160;b&NBSP;c', 'a b c'],
  [undefined, ''],
])('entities of %j', (html, text) => {
  expect(decodeHtmlEntities(html)).toBe(text);
});

test.each([
  ['<p>a</p><p class="x">b</p>', 'a\n\nb\n\n'],
  ['<h2>T</h2>x', 'T\nx'],
  ['a\r\nb<BR />c<br/>d', 'a\nb\nc\nd'],
  ['<pre>code</pre>', 'code'],
  ['<ul><li>one</li><li>two</li></ul>', 'one\ntwo\n\n'],
  ['<style>p{\n}</style>x<script>let a = "<b>";</script>', 'x'],
])('plain text of %j', (html, text) => {
  expect(regexHtmlToPlainText(html)).toBe(text);
});

describe('spaces at the end', () => {
  test.each([
    ['<p>Hello  </p>', 2, '<p>Hello&nbsp;&nbsp;</p>'],
    ['<p>a <b>b&nbsp;</b> </p>\n', 2, '<p>a <b>b&nbsp;</b>&nbsp;</p>\n'],
    ['<p>Hello \n</p>', 0, '<p>Hello \n</p>'],
    ['<p>Hello\n </p>', 0, '<p>Hello\n </p>'],
    ['<p>Hello</p><p>   </p>', 0, '<p>Hello</p><p>   </p>'],
    ['Hi ', 1, 'Hi&nbsp;'],
    ['a < b> ', 1, 'a < b>&nbsp;'],
  ])('%j', (html, count, protectedHtml) => {
    expect(analyzeTrailingSpaces(html)).toEqual({ count, html: protectedHtml });
  });

  test('plain text gets exactly as many', () => {
    expect(withTrailingSpaces('Hi\n', 2)).toBe('Hi  ');
    expect(withTrailingSpaces('Hi\n', 0)).toBe('Hi\n');
  });

  test('however they are written, the snippet is the same', () => {
    expect(sameSnippetHtml('<p>Hi </p>', '<p>Hi&nbsp;</p>')).toBe(true);
    expect(sameSnippetHtml('<p>Hi </p>', '<p>Hi</p>')).toBe(false);
  });
});

test.each([
  ['<p>Hello&nbsp;</p>', ',', '<p>Hello,</p>'],
  ['<p>Hi</p><p><br></p>', '.', '<p>Hi.</p><p><br></p>'],
  ['<p><br></p>', '.', '<p><br>.</p>'],
  ['<p>Hi <b>you</b> </p>\n', ',', '<p>Hi <b>you,</b></p>\n'],
  ['<p>Hi </p>', null, '<p>Hi </p>'],
] as const)('punctuation in %j', (html, punctuation, result) => {
  expect(appendExpansionPunctuationHtml(html, punctuation)).toBe(result);
});

test('punctuation after plain text takes the place of white space', () => {
  expect(appendExpansionPunctuation('Hello ', '.')).toBe('Hello.');
  expect(appendExpansionPunctuation('Hello ', null)).toBe('Hello ');
});
