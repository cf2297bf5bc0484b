import { expect, test } from 'vitest';
import { createLayoutDecoder } from '#main/layout/layoutDecoder.ts';
import { type FakeLayoutName, fakeX11Keyboard } from '#main/layout/layouts.fake.ts';
import { x11LayoutBackend } from '#main/layout/x11LayoutBackend.ts';
import type { TypedKey } from '#main/ports/typedKeys.ts';
import { typedOnX11 } from './typedOn.ts';

const PLAIN = { shift: false, altGr: false, isChord: false, repeats: false };
const SPACE = 57;
const ENTER = 28;

const watchWith = (
  layout: FakeLayoutName,
  keys: (number | Partial<TypedKey>)[],
  composes = false,
  isCut = false,
) => {
  const typed = keys.map((key) => ({
    keycode: 0,
    ...PLAIN,
    ...(typeof key === 'number' ? { keycode: key } : key),
  }));
  const decoder = createLayoutDecoder(x11LayoutBackend(fakeX11Keyboard(layout)));
  return typedOnX11(
    {
      listen() {},
      stop() {},
      touches: () => 0,
      afterChoice: () => [],
      before: () => ({ keys: typed, isCut }),
      textArrived() {},
      since: () => () => typed,
    },
    { layout: decoder, composes: () => composes },
  );
};
const typedWith = (...typed: Parameters<typeof watchWith>) => watchWith(...typed).since(null)();

const [Q, A, T, E, ACUTE] = [16, 30, 20, 18, 13];

test.each<[string, FakeLayoutName, Parameters<typeof typedWith>[1], string | null | undefined]>([
  ['nothing', 'us', [], ''],
  ['letters as they were typed', 'us', [SPACE, { keycode: A, shift: true }, 51], ' A,'],
  ['another layout', 'fr', [Q, A], 'aq'],
  ['AltGr', 'de', [{ keycode: Q, altGr: true }], '@'],
  ['a dead key and a letter', 'de', [ACUTE, E], 'é'],
  ['a dead key and a letter that takes no accent', 'de', [ACUTE, T], '´t'],
  ['a dead key and a blank', 'de', [ACUTE, SPACE], "'"],
  ['a dead key that still waits', 'de', [A, ACUTE], undefined],
  ['an Enter', 'us', [A, ENTER], null],
  ['a key that repeats by itself', 'us', [{ keycode: A, repeats: true }], null],
  ['a shortcut', 'us', [{ keycode: A, isChord: true }], null],
])('%s', (_, layout, keys, expected) => {
  expect(typedWith(layout, keys)).toBe(expected);
});

test('what an input method makes of the keys can’t be told', () => {
  expect(typedWith('us', [A], true)).toBeNull();
});

const [BACKSPACE, LEFT, CAPS_LOCK, SHARP_S] = [14, 105, 58, 12];

test.each<[string, Parameters<typeof typedWith>[1], string, isCut?: boolean]>([
  ['a word', [A, SPACE, Q], 'a q'],
  ['a word behind an arrow key', [A, LEFT, Q], 'q'],
  ['a word behind an Enter', [T, ENTER, A], '\na'],
  ['an Enter taken back, so that the word before goes on', [T, ENTER, BACKSPACE, A], ''],
  ['a letter taken back', [A, T, BACKSPACE, Q], 'aq'],
  ['a letter taken back that stood there before', [A, LEFT, BACKSPACE, Q], ''],
  ['an accent taken back with its letter', [A, ACUTE, E, BACKSPACE, Q], 'aq'],
  ['an accent that still waits', [A, ACUTE], ''],
  ['Caps Lock', [A, CAPS_LOCK, Q], 'Aq'],
  ['Caps Lock for a letter with a capital of its own', [CAPS_LOCK, SHARP_S, CAPS_LOCK, Q], 'ẞq'],
  ['a shortcut', [A, { keycode: Q, isChord: true }, Q], 'q'],
  ['letters without number, and a word', [{ keycode: A, repeats: true }, Q, SPACE, A], ' a'],
  ['a held Backspace', [A, SPACE, T, { keycode: BACKSPACE, repeats: true }, Q], 'q'],
  ['a word that may have begun earlier', [A], '', true],
  ['the word behind it', [A, SPACE, Q], ' q', true],
])('before a hotkey: %s', (_, keys, expected, isCut) => {
  expect(watchWith('de', keys, false, isCut).before(['leftControl', 'e'])).toBe(expected);
});
