import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { matcherRig, snippet } from './matcherRig.fake.ts';

type Rig = ReturnType<typeof matcherRig>;

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const openPicker = vi.fn();
const start = async (snippets: string[], deps = {}) => {
  const rig = matcherRig({ snippets, deps: { openPicker, ...deps } });
  await rig.settle();
  openPicker.mockClear();
  return rig;
};
/** What the field gets, the last letter typed before the event loop has turned. */
const typedAtOnce = async (rig: Rig, change: () => void, trigger: string) => {
  await rig.typeAt(trigger.slice(0, -1), 100);
  change();
  rig.type(trigger.slice(-1));
  await rig.settle();
  const { text } = rig.field;
  rig.field.text = '';
  return text;
};

test.each([
  ['another text', [snippet(';sig', { id: 1, value: 'new' })], [], ';sig', 'new'],
  ['another trigger', [snippet(';mail', { id: 1, value: 'new' })], [], ';mail', 'new'],
  ['the old trigger of it', [snippet(';mail', { id: 1, value: 'new' })], [], ';sig', ';sig'],
  ['a new snippet', [snippet(';tel', { id: 9, value: 'new' })], [], ';tel', 'new'],
  ['a deleted one', [], [1], ';sig', ';sig'],
  ['an emptied one', [snippet(';sig', { id: 1, value: ' ' })], [], ';sig', ';sig'],
  ['an accented one by its plain name', [snippet(';café', { id: 2, value: 'new' })], [], ';cafe', 'new'],
] as const)('%s counts at once, and goes on to', async (_what, changed, removed, typed, text) => {
  const rig = await start([';sig', ';café', ';bye']);
  expect(await typedAtOnce(rig, () => rig.change([...changed], [...removed]), typed)).toBe(text);
  expect(await typedAtOnce(rig, () => {}, typed)).toBe(text);
  expect(await typedAtOnce(rig, () => {}, ';bye')).toBe('value of ;bye');
  rig.close();
});

test('while an import comes in piece by piece the old snippet stays alone, then the new one is', async () => {
  const rig = await start([';hello']);
  const imported = snippet(';hello', { id: 5, value: 'imported' });
  expect(await typedAtOnce(rig, () => rig.change([imported], [], true), ';hello')).toBe('value of ;hello');
  expect(await typedAtOnce(rig, () => rig.change([snippet(';x', { id: 6 })], [1]), ';hello')).toBe(
    'imported',
  );
  expect(openPicker).not.toHaveBeenCalled();
  rig.close();
});

test('a library that breaks off counts as far as it came', async () => {
  const rig = await start([';old']);
  rig.change([snippet(';new', { id: 5, value: 'new' })], [], true);
  await rig.settle(11_000);
  expect(await typedAtOnce(rig, () => {}, ';new')).toBe('new');
  rig.close();
});

test('what changes while the triggers are compiled is not lost', async () => {
  const many = Array.from({ length: 3000 }, (_, at) => `;k${at}q`);
  const rig = await start(many);
  rig.setSnippets(...many);
  rig.change([snippet(';k7q', { id: 8, value: 'new' }), snippet(';tel', { id: 9000, value: 'tel' })], [1]);
  for (const _ of [1, 2]) {
    expect(await typedAtOnce(rig, () => {}, ';k7q')).toBe('new');
    expect(await typedAtOnce(rig, () => {}, ';tel')).toBe('tel');
    expect(await typedAtOnce(rig, () => {}, ';k0q')).toBe(';k0q');
  }
  rig.close();
});

test('what is saved while expansion is off counts once it is on, also when the tutorial had read the library', async () => {
  const rig = matcherRig({ snippets: [';old'], config: { enabled: false } });
  rig.matcher.demo.arm({ key: 'demo', value: 'demo' });
  rig.change([snippet(';new', { id: 5, value: 'new' })]);
  rig.matcher.setConfig({ enabled: true, expansionStyle: 'instant', expandOnPunctuation: false });
  await rig.settle();
  expect(await typedAtOnce(rig, () => {}, ';new')).toBe('new');
  rig.close();
});
