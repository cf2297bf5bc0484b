import { expect, test, vi } from 'vitest';
import { fakeX11Keyboard } from './layouts.fake.ts';
import { createX11KeyState } from './x11KeyState.ts';

const KEYCODE = { v: 55, dot: 60, shift: 50 };

const rig = () => {
  const keyboard = fakeX11Keyboard('us');
  const id = { now: 'us' };
  const press = (...keycodes: number[]) => {
    keyboard.held.fill(0);
    for (const keycode of keycodes) keyboard.held[keycode >> 3]! |= 1 << (keycode & 7);
  };
  return { keyboard, id, press, keys: createX11KeyState(keyboard, () => id.now) };
};

test('held keys that would change the paste chord', () => {
  const { keyboard, press, keys } = rig();
  press(KEYCODE.dot);
  expect(keys.x11PasteChordBlocked()).toBeNull();
  press(KEYCODE.v);
  expect(keys.x11PasteChordBlocked()).toBe('V');
  keyboard.setState({ heldModifiers: 1 });
  expect(keys.x11PasteChordBlocked()).toBe('Shift');
  // Caps Lock and Num Lock.
  keyboard.setState({ heldModifiers: 2 | 0x10 });
  press();
  expect(keys.x11PasteChordBlocked()).toBeNull();
});

test('the paste key is looked for once a layout', () => {
  const { keyboard, id, keys } = rig();
  const keysymOf = vi.spyOn(keyboard, 'keysymOf');
  keys.x11PasteChordBlocked();
  const calls = keysymOf.mock.calls.length;
  keys.x11PasteChordBlocked();
  expect(keysymOf).toHaveBeenCalledTimes(calls);
  id.now = 'de';
  keys.x11PasteChordBlocked();
  expect(keysymOf).toHaveBeenCalledTimes(2 * calls);
});

test('keys that type something', () => {
  const { press, keys } = rig();
  press(KEYCODE.shift);
  expect(keys.x11PrintableKeyDown()).toBe(false);
  press(KEYCODE.shift, KEYCODE.dot);
  expect(keys.x11PrintableKeyDown()).toBe(true);
});

test('nothing can be told without an X server, or when it fails', () => {
  const gone = createX11KeyState(null, () => '');
  expect([
    gone.x11PasteChordGuardAvailable(),
    gone.x11PasteChordBlocked(),
    gone.x11PrintableKeyDown(),
  ]).toEqual([...[false, null, null]]);
  const { keyboard, keys } = rig();
  keyboard.heldKeys = () => {
    throw new Error('gone');
  };
  expect([keys.x11PasteChordBlocked(), keys.x11PrintableKeyDown()]).toEqual([null, null]);
});
