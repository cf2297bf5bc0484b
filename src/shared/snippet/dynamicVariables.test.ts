// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import {
  extractDynamicVariableNames,
  findDynamicVariableMatches,
  substituteDynamicVariables,
} from './dynamicVariables.ts';

test.each([
  ['Hi [#first name#], [##]', []],
  ['[#client.name-2#] [#नाम_१#] [#client.name-2#]', ['client.name-2', 'नाम_१']],
  ['&#0091;#name#&RBRACK;', ['name']],
  ['<p>[#na<strong>me</strong>#]</p>', ['name']],
  ['<p>[#caf&eacute;#]</p>', ['café']],
  ['[#cafe\u0301#] [#caf\u00e9#]', ['cafe\u0301']],
  ['', []],
  [null, []],
])('fields of %j', (value, names) => {
  expect(extractDynamicVariableNames(value)).toEqual(names);
});

test('a field in pieces is found without a parser too', () => {
  vi.stubGlobal('DOMParser', undefined);
  expect(findDynamicVariableMatches('<p>[#na<strong>me</strong>\u200b#]</p>')).toEqual(['[#name#]']);
  vi.unstubAllGlobals();
});

test('fields are filled by name, and stay without a text', () => {
  const values = { 'caf\u00e9': '$& <b>', empty: '' };
  const value = '[#cafe\u0301#] [#empty#] [#constructor#]';
  expect(substituteDynamicVariables(value, values)).toBe('$& <b> [#empty#] [#constructor#]');
  expect(substituteDynamicVariables('[#caf\u00e9#]', values, { html: true })).toBe('$&amp; &lt;b&gt;');
});

test.each([
  ['a  b', 'a&nbsp; b'],
  [' a ', '&nbsp;a&nbsp;'],
  ['   ', '&nbsp;&nbsp;&nbsp;'],
  ['a\tb', 'a<span style="white-space: pre;">&#9;</span>b'],
  ['a\r\nb\rc\n', 'a<br>b<br>c<br>'],
  [`"it's" & <b>`, `&quot;it's&quot; &amp; &lt;b&gt;`],
])('%j shows in HTML as typed', (text, html) => {
  expect(substituteDynamicVariables('[#a#]', { a: text }, { html: true })).toBe(html);
});
