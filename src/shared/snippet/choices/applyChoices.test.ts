// @vitest-environment happy-dom
import { describe, expect, test } from 'vitest';
import {
  hasUnresolvedChoice,
  isEmptyOptionHtml,
  optionToPlainText,
  resolveTemplate,
} from './applyChoices.ts';
import { choiceDefinitionsByKey } from './variableChoices.ts';

const choice = (name: string, ...htmls: string[]) => ({
  name,
  options: htmls.map((html, index) => ({ label: `${index}`, html })),
});
/** Resolves with the first option of a list named "x" picked. */
const withOption = (template: string, html: string, type = 'text') =>
  resolveTemplate(template, {}, { x: 0 }, choiceDefinitionsByKey([choice('x', html)]), type);

describe('a picked option in formatted text', () => {
  test.each([
    ['<p>Dear [#x#] Smith</p>', '<p>Dr.</p>', '<p>Dear Dr. Smith</p>'],
    ['<p>Dear <b>[#x#]</b></p>', 'Dr. <i>med.</i> <b>X</b>', '<p>Dear <b>Dr. <i>med.</i> <b>X</b></b></p>'],
    ['<p>Dear [#x#] Smith</p>', '<p>a</p>\n<p>b</p>', '<p>Dear </p><p>a</p><p>b</p><p> Smith</p>'],
    [
      '<p style="text-align:right">Dear <b>you [#x#]</b></p>',
      '<ul><li>a</li></ul>',
      '<p style="text-align:right">Dear <b>you </b></p><ul><li>a</li></ul>',
    ],
    ['<ul><li>[#x#] c</li></ul>', '<p>a</p><p>b</p>', '<ul><li><p>a</p><p>b</p> c</li></ul>'],
    ['<p>[#x#]</p><p>x</p>', '<p></p>', '<p>x</p>'],
    ['<p><a href="//[#x#].org">go</a></p>', '<p>a &amp; b</p>', '<p><a href="//a &amp; b.org">go</a></p>'],
    ['<ul><li><p>[#x#]</p></li></ul><p>x</p>', '', '<p>x</p>'],
    ['<p>[#x#] and [#y#] and [#x#]</p>', '<p>A</p>', '<p>A and [#y#] and A</p>'],
  ])('%s with %s', (template, option, result) => {
    expect(withOption(template, option)).toBe(result);
  });

  test('text that comes from an option is not looked through again for its own list', () => {
    const endless = `<p>${'[#x#] '.repeat(501)}</p>`;
    expect(withOption(endless, '<p>a</p>').match(/\[#x#\]/g)).toHaveLength(1);
  });
});

test('code gets an option as plain text', () => {
  const list = '<ul><li><p>fast</p></li><li><p>safe&nbsp;one</p></li></ul>';
  expect(withOption('<b>Mode:\n[#x#]', list, 'code')).toBe('<b>Mode:\n- fast\n- safe one');
  expect(optionToPlainText('<p>a<br>b</p><p></p><p></p><p></p><h1>c</h1>')).toBe('a\nb\n\nc');
});

test('typed texts fill the other fields, escaped only where the text is HTML', () => {
  const lists = choiceDefinitionsByKey([choice('x', '<p>A</p>')]);
  const resolve = (template: string, type = 'text') =>
    resolveTemplate(template, { name: '<Zoë> [#x#]', open: '' }, { x: 0 }, lists, type);
  expect(resolve('<p>[#x#] [#name#] [#open#]</p>')).toBe('<p>A &lt;Zoë&gt; [#x#] [#open#]</p>');
  expect(resolve('[#x#] [#name#]')).toBe('A <Zoë> [#x#]');
  expect(resolve('<a>[#name#]</a>', 'code')).toBe('<a><Zoë> [#x#]</a>');
});

test('a list is open until one of its options is picked', () => {
  const lists = choiceDefinitionsByKey([choice('x', '', '')]);
  const open = (selection: number | null) => hasUnresolvedChoice(['a', 'x'], lists, { x: selection });
  expect([null, 0, 1, 2].map(open)).toEqual([true, false, false, true]);
  expect(hasUnresolvedChoice(['a'], lists, {})).toBe(false);
});

test('a picture is something to see, an empty paragraph is not', () => {
  expect(['', '<p>&nbsp;</p><p><br></p>', '<p><img></p>', 'a'].map(isEmptyOptionHtml)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
