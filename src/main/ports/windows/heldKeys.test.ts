import { expect, test } from 'vitest';
import { createHeldKeys } from './heldKeys.ts';

const SHIFT = 0xa0;
const UP = 0x80;
const OURS = 0x10;

/** Letters by name; a small one is let go. "S" is Shift. */
const play = (events: string) => {
  const keys = createHeldKeys();
  const passed: string[] = [];
  for (const name of events) {
    const letter = name.toUpperCase();
    const virtualKey = letter === 'S' ? SHIFT : letter.charCodeAt(0);
    if (!keys.take({ virtualKey, scanCode: 0, flags: name === letter ? 0 : UP })) passed.push(name);
  }
  const names = keys.giveBack().map(({ virtualKey, flags }) => {
    const letter = virtualKey === SHIFT ? 'S' : String.fromCharCode(virtualKey);
    return flags & 2 ? letter.toLowerCase() : letter;
  });
  return { passed: passed.join(''), back: names.join(''), rest: keys.giveBack() };
};

test.each([
  ['a word', 'ABab', { passed: '', back: 'ABab' }],
  ['a key from before comes up at once', 'xAa', { passed: 'x', back: 'Aa' }],
  ['one that repeats comes up behind its presses', 'AAAa', { passed: '', back: 'AAAa' }],
  ['one still down at the end', 'Aa B', { passed: '', back: 'Aa B' }],
  ['Shift from before goes with the letters that it was held for', 'AsaB', { passed: 's', back: 'SAsaB' }],
  ['Shift from before, with no letter yet', 'sAa', { passed: 's', back: 'Aa' }],
])('%s', (_, events, expected) => {
  expect(play(events)).toEqual({ ...expected, rest: [] });
});

test("the program's own keys pass, and AltGr comes back without the Ctrl that Windows adds to it", () => {
  const keys = createHeldKeys();
  expect(keys.take({ virtualKey: 0x56, scanCode: 0x2f, flags: OURS })).toBe(false);
  expect(keys.take({ virtualKey: 0xa2, scanCode: 0x21d, flags: 0 })).toBe(true);
  expect(keys.take({ virtualKey: 0xa5, scanCode: 0x38, flags: 1 })).toBe(true);
  expect(keys.giveBack()).toEqual([{ virtualKey: 0xa5, scanCode: 0x38, flags: 1 }]);
});
