import { expect, test } from 'vitest';
import { documentHtml, isShown, proposedHtml, storedHtml } from './snippetHtml.ts';

test.each([
  ['<p>a  b</p>', '<p>a&nbsp; b</p>'],
  ['<p>if<br>  then<br> x</p>', '<p>if<br>&nbsp; then<br>&nbsp;x</p>'],
  ['<p>a <strong>b</strong> c</p>', '<p>a <strong>b</strong> c</p>'],
  ['<p>a\tb</p>', '<p>a<span style="white-space: pre;">&#9;</span>b</p>'],
  ['<p style="color: red">a b</p>', '<p style="color: red">a b</p>'],
])('%s keeps its spaces when it is pasted', (html, stored) => {
  expect(storedHtml(html)).toBe(stored);
  expect(storedHtml(stored)).toBe(stored);
});

test('entries of a list and cells stand as close together as the editor shows them', () => {
  const entries = '<ul><li><p>a</p><ol><li><p>b</p></li></ol></li><li><p>c</p><p>d</p></li></ul>';
  const cell = '<table><tr><td colspan="2"><p style="text-align: center;">e</p></td></tr></table>';
  expect(storedHtml(entries + cell)).toBe(
    '<ul><li><p style="margin: 0px;">a</p><ol><li><p style="margin: 0px;">b</p></li></ol></li>' +
      '<li><p>c</p><p>d</p></li></ul>' +
      '<table><tr><td colspan="2"><p style="text-align: center; margin: 0px;">e</p></td></tr></table>',
  );
});

test('an empty line shows as one line, and a line break that somebody types there stays', () => {
  const value = '<p>a</p><p style="x"><br></p><p>b<br>c</p>';
  const shown = '<p>a</p><p style="x"></p><p>b<br>c</p>';
  expect(documentHtml(value)).toBe(shown);
  expect([isShown(value, shown), isShown(value, value), isShown(shown, value)]).toEqual([true, true, false]);
});

test.each([
  ['a < b\n  c', '<p>a &lt; b<br>&nbsp; c</p>'],
  ['- <b>a</b>\n  - b', '<p>- <b>a</b><br>&nbsp; - b</p>'],
  ['Dear <b>Ada</b>,\n\nthanks\n', '<p>Dear <b>Ada</b>,<br><br>thanks</p>'],
  ['<p>a</p>\n<p>b</p>', '<p>a</p>\n<p>b</p>'],
])('%j from elsewhere keeps its lines', (value, html) => {
  expect(proposedHtml(value)).toBe(html);
});
