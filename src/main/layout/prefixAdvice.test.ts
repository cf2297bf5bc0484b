import { describe, expect, test } from 'vitest';
import type { LayoutMap } from './layoutMap.ts';
import { type FakeLayoutName, fakeLayoutMap } from './layouts.fake.ts';
import {
  keyComboIn,
  mapCanTypeChar,
  mapProducesCharComposable,
  pickPrefixToTeach,
  pickStarterPrefixAdvice,
} from './prefixAdvice.ts';

const maps = (names: string) => names.split(' ').map((name) => fakeLayoutMap(name as FakeLayoutName));

/** A layout with these keys gone. */
const without = (name: FakeLayoutName, chars: string): LayoutMap =>
  new Map(
    [...fakeLayoutMap(name)].map(([hook, key]) => {
      const left = (text: string | null) => (text && chars.includes(text) ? null : text);
      return [hook, { ...key, base: left(key.base), shift: left(key.shift) }];
    }),
  );

test.each([
  ['us', ';', null],
  ['de', ';', { modifier: 'shift', base: ',' }],
  ['de', '@', { modifier: 'altgr', base: 'q' }],
  ['il', ';', { modifier: 'relocated', base: '`' }],
  ['fr', 'a', { modifier: 'relocated', base: 'q' }],
  ['us', 'é', null],
  ['us', '', null],
] as const)('%s: how "%s" is typed', (name, char, combo) => {
  expect(keyComboIn(fakeLayoutMap(name), char)).toEqual(combo);
});

test('a symbol on a key that a US keyboard lacks has no place to tell, nor another', () => {
  const map = new Map([[0x7d, { ...fakeLayoutMap('us').get(2)!, base: '€' }], ...fakeLayoutMap('de')]);
  expect(keyComboIn(map, '€')).toBeNull();
});

test('characters by themselves and with dead keys', () => {
  const [us, de] = maps('us de');
  expect([mapCanTypeChar(de!, ';'), mapCanTypeChar(de!, ';', true), mapCanTypeChar(null, ';')]).toEqual([
    ...[true, false, null],
  ]);
  expect(['é', 'ü', 'ǘ', 'ч'].map((char) => mapProducesCharComposable(de!, char))).toEqual([
    ...[true, true, true, false],
  ]);
  expect(mapProducesCharComposable(us!, 'é')).toBe(false);
  const mute = new Map([
    [13, { ...de!.get(13)!, deadCharBase: null, deadCharShift: null }],
    [18, de!.get(18)!],
  ]);
  expect(mapProducesCharComposable(mute, 'é')).toBeNull();
});

const heal = (newPrefix: string, keepPrefixes: string[]) => ({
  decided: true,
  needsHeal: true,
  newPrefix,
  keepPrefixes,
});
const keep = (...keepPrefixes: string[]) => ({ ...heal(';', keepPrefixes), needsHeal: false });
const undecided = { decided: false, needsHeal: false, newPrefix: ';', keepPrefixes: [] };

describe('whether the prefix of the snippets must move, and which one to teach', () => {
  test.each([
    ['us de', [';'], keep(';', '=', ','), ';'],
    ['fr', [';'], keep(';', '=', ','), ';'],
    ['us il', [';'], heal('=', ['=']), '='],
    ['us ru', [';'], keep(';', '=', ','), ';'],
    ['us ru us', [';'], keep(';', '=', ','), ';'],
    ['us', ['/', '='], keep(';', '=', ','), '='],
    ['us', ['/'], keep(';', '=', ','), '/'],
    ['us', [], keep(';', '=', ','), null],
    ['us', null, undecided, ';'],
    ['none', [';'], undecided, ';'],
    ['none', null, undecided, ';'],
    ['none', [], undecided, null],
  ])('%s, snippets with %o', (names, prefixes, advice, teach) => {
    const installed = maps(names);
    expect(pickStarterPrefixAdvice(installed, installed[0]!, prefixes)).toEqual(advice);
    expect(pickPrefixToTeach(installed, installed[0]!, prefixes)).toBe(teach);
  });

  test('symbols that some layout lacks', () => {
    const us = fakeLayoutMap('us');
    const advise = (...installed: LayoutMap[]) => pickStarterPrefixAdvice(installed, us, [';']);
    expect(advise(us, without('us', ';'))).toEqual(heal('=', ['=', ',']));
    expect(advise(us, without('us', ';='))).toEqual(heal(',', [',']));
    expect(advise(us, without('us', ';=,'))).toEqual(heal(';', []));
    expect(pickStarterPrefixAdvice([us, null], us)).toEqual(undecided);
  });
});
