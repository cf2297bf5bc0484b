import { expect, it } from 'vitest';
import { isRichTextEditor } from './richTextHtml.ts';

const fragment = (text: string) => `<!--StartFragment--><p>${text}</p><!--EndFragment-->`;

it.each([
  ['an office program', '<p class="MsoNormal">a</p>', true],
  ['an online document', '<b id="docs-internal-guid-1">a</b>', true],
  ['a text font', `<p style="font-family: 'Georgia', serif">a</p>`, true],
  ['a code font', '<p style="font-family: Consolas, Arial">a</p>', false],
  ['many styled pieces', '<p><span style="top:0">a</span></p>'.repeat(6), true],
  ['prose on a page', fragment('We are late, and the shop is closed. Please come to the office.'), true],
  ['code on a page', fragment('const a = { b: 1 }; import x from "y"'), false],
  ['a word on a page', fragment('word'), false],
  ['nothing', '', false],
])('%s', (_, html, expected) => {
  expect(isRichTextEditor(html)).toBe(expected);
});
