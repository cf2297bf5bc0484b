import { expect, test } from 'vitest';
import type { ExpansionPunctuation } from '#shared/snippet/expansionPunctuation.ts';
import { insertsNothing } from '#shared/snippet/insertsNothing.ts';
import { writtenText } from '#shared/snippet/writtenBlanks.ts';
import {
  clipboardHtmlFor,
  joiningLine,
  unwrapSingleParagraph,
  withOpenLinkEnd,
  withOpenStart,
} from './clipboardHtml.ts';
import { htmlToPlainText } from './htmlToText.ts';
import { prepareSegments } from './prepareSegments.ts';

const block = (key: string) => `<div data-placeholder="${key}-key-block">${key}</div>`;

const prepare = (value: string, { punctuation = null as ExpansionPunctuation | null, trailing = '' } = {}) =>
  prepareSegments(value, {
    isHtml: value.startsWith('<'),
    fillValues: {},
    punctuation,
    trailingKey: trailing ? { kind: 'char', text: trailing } : undefined,
  });
const texts = (...args: Parameters<typeof prepare>) =>
  prepare(...args).map((segment) => ('key' in segment ? `<${segment.key}>` : segment.text));

test('keys and texts come in order, without the line breaks of the blocks between them', () => {
  expect(texts('Hi[TAB]there[ENTER]')).toEqual(['Hi', '<tab>', 'there', '<enter>']);
  expect(texts(`<p>Ann</p>${block('tab')}<p>Lee</p><p>x [TAB] y</p>${block('enter')}`)).toEqual([
    'Ann',
    '<tab>',
    'Lee\n\nx [TAB] y',
    '<enter>',
  ]);
});

test('plain text stays as it is; rich text loses what only layout left behind', () => {
  expect(texts('  a \n\n\n\nb  ')).toEqual(['  a \n\n\n\nb  ']);
  expect(texts('<p>a&nbsp;</p><p><br></p><p><br></p><p>b</p><p></p>')).toEqual(['a\n\nb']);
  expect(texts('<p>Dear&nbsp;Ann,  </p>')).toEqual(['Dear Ann,  ']);
  expect(texts('<p>if x:<br>&nbsp; a = 1 <br>b</p>')).toEqual(['if x:\n  a = 1\nb']);
  expect(texts('<p>a</p>', { punctuation: ',' })).toEqual(['a,']);
});

test.each([
  ...[
    '',
    '<p></p>',
    '<p> </p>',
    '<p><br></p><p></p>',
    '<table><tbody><tr><td><p></p></td></tr></tbody></table>',
  ],
  ...[' ', 'a', '<p>a</p>', '<p>&nbsp;</p>', '<hr>', '<ul><li><p></p></li></ul>', '<p>[#name#]</p>'],
  ...['<p><img src="a.png"></p>', block('tab')],
])('a form refuses exactly what would bring nothing: %j', (value) => {
  expect(insertsNothing('text', value)).toBe(prepare(value).length === 0);
});

test('copied text arrives as it was copied: tabs, blank lines and words that look like keys', () => {
  const copied = 'a\tb\n\n\n\tc  [TAB]\n';
  const segments = prepareSegments('<p>x</p><p><span data-placeholder="clipboard-contents">c</span>!</p>', {
    isHtml: true,
    fillValues: { 'clipboard-contents': writtenText(copied) },
    copiedText: copied,
    punctuation: null,
  });
  expect(segments).toEqual([
    { text: `x\n\n${copied}!`, html: expect.stringContaining('&#9;</span>b<br><br><br>') },
  ]);
});

test('a picture alone is a step, an empty text is none', () => {
  expect(prepare('<p><img src="data:x"></p>')).toEqual([{ text: '', html: '<p><img src="data:x"></p>' }]);
  expect(prepare('<p> </p>')).toEqual([]);
});

test('what was typed after the trigger follows the snippet, inside its last block', () => {
  expect(prepare('<p>a</p><p>b <i>c</i></p>', { trailing: ' ' }).at(-1)).toEqual({
    text: 'a\n\nb c ',
    html: '<p>a</p><p>b <i>c</i>&nbsp;</p>',
  });
  expect(prepare('<p>a</p>', { trailing: ' b  c ' })).toEqual([
    { text: 'a b  c ', html: '<p>a b&nbsp; c&nbsp;</p>' },
  ]);
  expect(prepare('<table><tr><td>a</td></tr></table>', { trailing: 'b' })[0]).toMatchObject({
    html: '<table><tr><td>a</td></tr></table>b',
  });
  expect(texts('Hi ', { trailing: ' ' })).toEqual(['Hi ']);
  expect(texts('Hi ', { trailing: 'x' })).toEqual(['Hi x']);
  expect(texts('Hi[ENTER]', { trailing: ' ' })).toEqual(['Hi', '<enter>']);
  expect(texts('Hi[ENTER]', { trailing: 'x' })).toEqual(['Hi', '<enter>', 'x']);
});

test.each([
  [
    '<p>x</p><ul><li><p>one</p><ol><li>in</li></ol></li><li><p>two</p></li></ul>',
    'x\n\n * one\n   1. in\n * two',
  ],
  ['<h1>Head</h1><p>text<br>line</p>', 'Head\ntext\nline'],
  ['line<div>two</div><div>three</div>', 'line\ntwo\nthree'],
  ['<table><tr> <td><p>a</p></td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>', 'a\tb\nc\td'],
  ['<p>a<span style="white-space: pre;">&#9;</span>b</p>', 'a\tb'],
  ['<p>ភាសា\u200bខ្មែរ</p>', 'ភាសា\u200bខ្មែរ'],
  ['<a href="https://www.ex.com/">ex.com</a> <a href="mailto:a@b.c">A@b.c</a>', 'ex.com A@b.c'],
  [
    '<a href="https://ex.com/%zz">see</a> <a href="#x">here</a><img alt="pic" src="x">',
    'see [https://ex.com/%zz] here',
  ],
])('%j reads %j', (html, text) => {
  expect(htmlToPlainText(html)).toBe(text);
});

test('a snippet of special blanks alone arrives as them', () => {
  expect(texts('<p>&nbsp;</p>')).toEqual(['\u00a0']);
  expect(texts('<p>\u2003</p>')).toEqual(['\u2003']);
  expect(texts('<p>&nbsp;&nbsp; </p>')).toEqual(['   ']);
  expect(texts('<p> </p><p></p>')).toEqual([]);
});

test('a single paragraph joins the line of the caret, several stay', () => {
  expect(unwrapSingleParagraph(' <p class="x">a <b>b</b> </p>')).toBe('a <b>b</b> ');
  for (const html of ['<p>a</p><p>b</p>', '<p> </p>', '<pre>a</pre>', '<p><table></table></p>', 'a']) {
    expect(unwrapSingleParagraph(html)).toBe(html);
  }
});

test.each([
  ['<p>a</p><p>b</p>\n', '<p>a</p><p>b'],
  ['<p>a</p><blockquote><p>b</p></blockquote>', '<p>a</p><blockquote><p>b'],
  ['<p>a</p><p><br></p>', '<p>a</p><p><br></p>'],
  ['<ul><li><p>a</p></li></ul>', '<ul><li><p>a</p></li></ul>'],
])('what is typed behind %j belongs to its last paragraph', (html, joining) => {
  expect(joiningLine(html)).toBe(joining);
});

test.each([
  ['<p>a <b>b</b></p><p>c', 'a <b>b</b><p>c'],
  ['<p dir="ltr">a</p><ul><li>b</li></ul>', 'a<ul><li>b</li></ul>'],
  ['<p><br></p><p>a', '<p><br></p><p>a'],
  ['<p style="text-align: right">a</p><p>b', '<p style="text-align: right">a</p><p>b'],
])('the first paragraph of %j goes on in the line', (html, opened) => {
  expect(withOpenStart(html)).toBe(opened);
});

test.each([
  ['see <strong><a href="x">b</a></strong>', 'see <strong><a href="x">b</a>|</strong>'],
  ['<ul><li><p><a href="x">b</a></p></li></ul>', '<ul><li><p><a href="x">b</a>|</p></li></ul>'],
  ['<a href="x">b</a>.', '<a href="x">b</a>.'],
])('what is typed behind %j is no part of a link', (html, typedAt) => {
  expect(withOpenLinkEnd(html).replace(/<span [^>]*><\/span>/, '|')).toBe(typedAt);
});

test('the clipboard’s HTML', () => {
  const wrapped = (html: string) => `<html><body><!--StartFragment-->${html}<!--EndFragment--></body></html>`;
  expect(clipboardHtmlFor('plain', '')).toBe('');
  expect(clipboardHtmlFor('a', '<p>a</p>')).toBe(wrapped('a'));
  // The editor's styles stay behind, so a table brings its lines along.
  expect(
    clipboardHtmlFor(
      'a',
      '<table><tr><td style="color: red">a</td><th style="border: 0">b</th></tr></table>',
    ),
  ).toBe(
    wrapped(
      '<table cellpadding="8" style="border-collapse: collapse;"><tr>' +
        '<td style="border: 1px solid #999; padding: 4px 8px; color: red">a</td><th style="border: 0">b</th></tr></table>',
    ),
  );
  const list = '<ul><li><p style="margin: 0px">a</p></li></ul>';
  const right = '<p style="text-align: right">';
  expect(clipboardHtmlFor('a', `${list}${list}${right}<em>b</em></p>${list}`)).toBe(
    wrapped(
      `${list}${list.replace('0px', '16px 0px 0px')}${right.replace('right', 'right;margin-top: 16px')}<i>b</i></p>${list}`,
    ),
  );
  for (const foreign of [
    '<meta charset="utf-8"><p>a</p>',
    '<b id="docs-internal-guid-1">a</b>',
    '<html>a</html>',
  ]) {
    expect(clipboardHtmlFor('a', foreign)).toBe(foreign);
  }
});

test('right-to-left text is marked as such, and nothing else is', () => {
  const bodyOf = (text: string, snippet = '') =>
    /<body(.*)<!--StartFragment-->(.*)<!--End/.exec(clipboardHtmlFor(text, snippet))?.slice(1).join('');
  expect(clipboardHtmlFor('שלום & <x>\nb1', '')).toBe('');
  expect(bodyOf('שלום & <x>\n1')).toBe(' dir="rtl">שלום &amp; &lt;x&gt;<br>1');
  expect(bodyOf('\ufeffHallo')).toBeUndefined();
  const body = (html: string) => bodyOf(html.replace(/<[^>]*>/g, '\n'), html);
  expect(body('<p>1</p><ul class="x"><li><p>&nbsp;<b>שלום</b> a</p></li></ul>')).toBe(
    ' dir="rtl"><p dir="rtl" align="right">1</p><ul dir="rtl"><li dir="rtl"><p dir="rtl" align="right">&nbsp;<b>שלום</b> a</p></li></ul>',
  );
  expect(body('<p>Herr أحمد</p><p>\ufeffb</p>')).toBe('>Herr أحمد<p>\ufeffb');
  expect(body('<p>أحمد</p><blockquote><p>1</p><p>Guten Tag</p></blockquote><p dir="rtl">a</p><p>2</p>')).toBe(
    '><p dir="rtl" align="right">أحمد</p><blockquote dir="ltr"><p>1</p><p dir="ltr">Guten Tag</p></blockquote><p dir="rtl">a</p><p>2',
  );
  expect(body('<p>أحمد</p>')).toBe(' dir="rtl">أحمد');
  const columnsOf = (html: string) => /<table (dir="\w+")/.exec(body(html) ?? '')?.[1];
  expect(columnsOf('<table><tr><td>أحمد</td><td>a</td></tr></table>')).toBe('dir="rtl"');
  expect(columnsOf('<p>a</p><table><tr><td>أحمد</td><td>a</td></tr></table>')).toBe('dir="ltr"');
});
