import { afterEach, expect, test } from 'vitest';
import { demoVariantsFor, recallDemoFor, resolveDemoSpec, setNoInlineSample } from './demoCatalogue.ts';
import { RECALL_DEMOS } from './demoTable.ts';
import { recallFold, recallOffers } from './recallOffers.ts';

afterEach(() => setNoInlineSample(null));

test.each([
  ['cyrillic', 'ru', {}, 'вода'],
  ['cyrillic', 'en', {}, 'вода'],
  ['other', 'ru', {}, 'privet'],
  ['other', 'ru', { variant: 'native' }, 'вода'],
  ['cjk', 'ja', {}, 'こんにちは'],
  ['cjk', 'ja', { variant: 'romanized' }, 'konnichiwa'],
  ['cjk', 'en', {}, 'hello'],
  ['cjk', null, {}, 'hello'],
  ['thai', 'en', {}, 'นก'],
  ['vietnamese', 'fr', {}, 'bjr'],
  ['arabic', 'xx', {}, 'سلام'],
  ['no-inline', 'en', {}, 'hello'],
  [null, 'constructor', {}, 'hello'],
] as const)('on a keyboard for %s in %s the word is %j → %s', (category, language, options, key) =>
  expect(resolveDemoSpec(category, language, options).key).toBe(key),
);

test('a script without a category teaches a word of the keyboard’s own letters', () => {
  const keyFor = (sample: string) => {
    setNoInlineSample(sample);
    return resolveDemoSpec('no-inline', 'en').key;
  };
  expect(['కల', 'ꯀꯁ', 'క'].map(keyFor)).toEqual(['కల', 'ꯀꯁ', 'hello']);
});

test('only languages with a script of their own offer both', () => {
  expect(demoVariantsFor('ko')?.native.key).toBe('안녕');
  expect(demoVariantsFor('de')).toBeNull();
});

test('a saved text is offered to those who write its name or its first words', () => {
  const { value, name } = recallDemoFor(null, 'en')!;
  const offered = (typed: string) => recallOffers(typed, value, name);
  expect(['on my w', 'on my', 'ON MY WAY', 'on my way i’ll'].map(offered)).toEqual([true, true, true, true]);
  expect(['on m', 'on my way i', 'in my way', 'onmyway', ''].map(offered)).not.toContain(true);
});

test('the phrase that each lesson asks for brings the offer', () => {
  for (const { phrase, value, name } of RECALL_DEMOS.values())
    expect([phrase, recallOffers(phrase, value, name)]).toEqual([phrase, true]);
  expect(recallDemoFor('cyrillic', 'en')?.phrase).toBe('скоро буд');
  expect(recallDemoFor('other', 'ru')?.phrase).toBe('on my way');
  expect([recallDemoFor('cjk', 'zh'), recallDemoFor('thai', 'en')]).toEqual([null, null]);
  expect(recallFold('Ich weiß’s')).toBe(recallFold("ich weiss's"));
});
