import { expect, test } from 'vitest';
import { isEmailChipSnippet, pickPrefixExample, pickReachableTriggerKey } from './exampleTrigger.ts';
import {
  findShadowingTrigger,
  getTriggerKeyboardWarning,
  isKeyTooLong,
  mergeTriggerLiterals,
  sharedKeysOf,
  splitLeadingPrefix,
  stripToBareKey,
  stripToPrefixSymbols,
} from './triggerRules.ts';

test('inputs keep what a trigger may hold', () => {
  expect(stripToBareKey('hé llo!')).toBe('héllo');
  expect(stripToPrefixSymbols(';; ab//')).toBe(';;//');
  // Eight characters, and none of them cut in half.
  expect(stripToPrefixSymbols('🔥'.repeat(10))).toBe('🔥'.repeat(8));
});

test.each([
  [';;hello', ';;', 'hello'],
  [';;', '', ';;'],
  ['hello', '', 'hello'],
  ['; hello', ';', ' hello'],
])('%j begins with the prefix %j', (text, prefix, word) => {
  expect(splitLeadingPrefix(text)).toEqual({ prefix, word });
});

test('only new and changed keys are held to the length that expands fast', () => {
  const old = 'x'.repeat(30);
  expect(isKeyTooLong(old, old)).toBe(false);
  expect(isKeyTooLong('x'.repeat(25), old)).toBe(true);
  expect(isKeyTooLong('😀'.repeat(24))).toBe(false);
});

test('keys are shared between real snippets, whatever they are called', () => {
  const keys = ['constructor', 'sig', 'sig', 'demo'].map((key, id) => ({ id, key }));
  expect([...sharedKeysOf([...keys, { id: -1, key: 'demo' }])]).toEqual(['sig']);
});

test.each([
  [';he', [';hello', ';h'], { type: 'shadowedBy', otherKey: ';h' }],
  [';he', ['', ';he', ';hello'], { type: 'shadows', otherKey: ';hello' }],
  [';he', ['he', ';HE'], null],
  ['', [';h'], null],
])('%j among %j', (literal, others, expected) => {
  expect(findShadowingTrigger(literal, others)).toEqual(expected);
});

test.each([
  ['署名', 'cjk'],
  ['서명', 'cjk'],
  ['привет', 'nonLatin'],
  ['été_2', null],
  ['42', null],
  ['', null],
])('%j on a keyboard', (key, warning) => {
  expect(getTriggerKeyboardWarning(key)).toBe(warning);
});

test('literals of two lists, each once', () => {
  expect(mergeTriggerLiterals(['a', 'b'], ['b', 'c'])).toEqual(['a', 'b', 'c']);
  expect(mergeTriggerLiterals(undefined, ['b'])).toEqual(['b']);
});

const address = '<p> <span label="Mail" data-placeholder="email" class="placeholder-token">Mail</span></p>';

test.each([
  [address, true],
  [`${address}<p></p>`, false],
  [address.replace('</span>', '</span>!'), false],
  [address.replace('<p>', '<p class="x">'), false],
  [address.replace('data-placeholder="email"', 'data-placeholder="role"'), false],
  [undefined, false],
])('types only the address: %j', (value, expected) => {
  expect(isEmailChipSnippet({ value })).toBe(expected);
});

const row = (literal: string, more = {}) => ({ id: 1, ...splitInTwo(literal), ...more });
const splitInTwo = (literal: string) => {
  const { prefix, word } = splitLeadingPrefix(literal);
  return { prefix, key: word };
};

test.each([
  ['the default without any snippet', [], ';hello'],
  ["the default for the tutorial's own", [row(';x', { id: -1 })], ';hello'],
  ['the greeting before anything shorter', [row(';a'), row(';hello')], ';hello'],
  ['not what another trigger cuts off', [row(';hello'), row(';h')], ';h'],
  ['the shortest, the earlier of two', [row(';long'), row(';b'), row(';a')], ';b'],
  ['not the bare address', [row(';m', { value: address }), row(';sign')], ';sign'],
  ['the bare address for want of another', [row(';m', { value: address })], ';m'],
])('the example is %s', (_, rows, literal) => {
  expect(pickReachableTriggerKey(rows)).toBe(literal);
});

test('an example of a prefix has one', () => {
  expect(pickPrefixExample([row('a'), row('/bye')])).toEqual({ prefix: '/', literal: '/bye' });
  expect(pickPrefixExample([row('a')])).toBeUndefined();
});
