import { expect, test } from 'vitest';
import { canBeHotkey, readAccelerator } from './accelerator.ts';

test.each([
  ['CommandOrControl+Shift+K', { modifiers: 5, keysym: 0x6b }],
  ['Alt+Space', { modifiers: 8, keysym: 0x20 }],
  ['Super+F12', { modifiers: 64, keysym: 0xffc9 }],
  ['Control++', { modifiers: 4, keysym: 0x2b }],
  ['Ctrl+num0', { modifiers: 4, keysym: 0xffb0 }],
  ['Escape', { modifiers: 0, keysym: 0xff1b }],
  ['Control+Nothing', undefined],
  ['Hyper+K', undefined],
])('%s', (text, chord) => {
  expect(readAccelerator(text)).toEqual(chord);
});

test.each([
  ['CommandOrControl+F8', true],
  ['F9', true],
  ['Alt+C', true],
  ['e', false],
  ['Shift+E', false],
  ['Enter', false],
  ['my key', false],
  ['', false],
])('"%s" can be a hotkey: %s', (text, can) => expect(canBeHotkey(text)).toBe(can));
