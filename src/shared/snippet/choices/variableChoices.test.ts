// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { readVariableChoices, sanitizeChoiceName, validateVariableChoices } from './variableChoices.ts';

const list = (name: unknown, ...options: unknown[]) => ({ name, options });
const option = (label: unknown = 'One', html: unknown = '<p>1</p>') => ({ label, html });
const many = (count: number) => Array.from({ length: count }, (_, n) => list(`c${n}`, option()));

test.each([null, undefined, '', '[]', []])('%j is no list at all', (input) => {
  expect(validateVariableChoices(input)).toEqual({ ok: true, value: null });
});

test.each([
  ['null', 'notArray'],
  ['[{"name"', 'notJson'],
  [`"${'x'.repeat(600_000)}"`, 'tooLarge'],
  [{}, 'notArray'],
  [many(21), 'tooManyChoices'],
  [['x'], 'choiceNotObject'],
  [[list('first name', option())], 'invalidName'],
  [[list('a/b', option())], 'invalidName'],
  [[list('n'.repeat(65), option())], 'invalidName'],
  [[list('u\u0308', option()), list('\u00fc', option())], 'duplicateName'],
  [[list('a')], 'noOptions'],
  [[{ name: 'a' }], 'noOptions'],
  [[list('a', ...Array.from({ length: 31 }, (_, n) => option(`${n}`)))], 'tooManyOptions'],
  [[list('a', null)], 'optionNotObject'],
  [[list('a', option('  '))], 'invalidLabel'],
  [[list('a', option('x'.repeat(81)))], 'invalidLabel'],
  [[list('a', option('Dr.'), option('DR.'))], 'duplicateLabel'],
  [[list('a', option('b', 7))], 'invalidContent'],
  [[list('a', option('b', `<p>${'x'.repeat(10_001)}</p>`))], 'contentTooLong'],
  [[list('a', option('b', '<p>&#91;#x#]</p>'))], 'variableInsideOption'],
])('%.60j is refused as %s', (input, reason) => {
  expect(validateVariableChoices(input)).toEqual({ ok: false, reason });
});

test('a list is stored in one way, however it was written', () => {
  const input = [{ ...list(' u\u0308 ', { label: ' two   words ' }), extra: 1 }];
  const value = [{ name: '\u00fc', options: [{ label: 'two words', html: '' }] }];
  expect(validateVariableChoices(input)).toEqual({ ok: true, value });
  expect(validateVariableChoices(JSON.stringify(input))).toEqual({ ok: true, value });
});

test('a broken stored list does not cost the others', () => {
  const good = list('a', option());
  const names = (stored: unknown) => readVariableChoices(stored).map(({ name }) => name);
  expect(names([good, list('b'), list('c', option())])).toEqual(['a', 'c']);
  expect(readVariableChoices([good, list('a', option('Other'))])).toEqual([good]);
  expect(names(many(21))).toHaveLength(20);
  expect(names('{oops')).toEqual([]);
  expect(names(JSON.stringify([good]))).toEqual(['a']);
});

test('a name takes letters of all scripts, and no spaces', () => {
  expect(sanitizeChoiceName('first name!\u200d नाम_१.-')).toBe('firstnameनाम_१.-');
});
