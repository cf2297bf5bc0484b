// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { acceptedHtml } from './acceptedHtml.ts';
import { dropLastBreaks, joinLines } from './pastedLines.ts';

const pasted = (html: string) => {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  dropLastBreaks(body, false);
  joinLines(body);
  return acceptedHtml(body.innerHTML).replaceAll(' style="margin: 0px;"', '');
};

const line = (text: string) => `<p style="margin-top:0pt;margin-bottom:0pt;">${text}</p>`;
const LIST = '<ul style="margin-top:0;margin-bottom:0;"><li>x</li></ul>';
const TABLE = '<div><table><tr><td>y</td></tr></table></div>';
const HEADING = '<h2 style="margin-top:18pt;margin-bottom:6pt;">z</h2>';
const list = '<ul><li><p>x</p></li></ul>';
const table = '<table><tbody><tr><td><p>y</p></td></tr></tbody></table>';

test.each([
  ['beside a list', `${line('a')}<br>${LIST}<br>${line('b')}`, `<p>a</p>${list}<p>b</p>`],
  ['beside a table', `${line('a')}<br>${TABLE}<br><br>${line('b')}`, `<p>a</p><p></p>${table}<p><br>b</p>`],
  ['between tables, which would grow together', `${TABLE}<br>${TABLE}`, `${table}<p></p>${table}`],
  ['below a heading', `${HEADING}<br>${line('b')}`, '<h2>z</h2><p><br>b</p>'],
  ['where the page itself keeps distances', '<p>a</p><br><ul><li>x</li></ul>', `<p>a</p><p></p>${list}`],
])('as many empty lines are seen as before: %s', (_name, html, expected) => {
  expect(pasted(html)).toBe(expected);
});
