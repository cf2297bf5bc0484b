import { expect, test } from 'vitest';
import { recordingKeySender } from './keySender.fake.ts';
import { createKeySender, type KeyStroke } from './keySender.ts';
import { KEYS, type KeyName } from './keys.ts';
import { macKeyEvents } from './mac/keySenderMac.ts';
import { windowsKeyboardInputs } from './windows/keySenderWindows.ts';

/** What a chord looks like to a system's driver. */
const strokesOf = (...keys: KeyName[]): KeyStroke[] => {
  const strokes: KeyStroke[] = [];
  createKeySender({ isAvailable: () => true, send: (sent) => strokes.push(...sent) }).tap(...keys);
  return strokes;
};

test('a chord is pressed in order, let go in reverse, and recognised when the hook reports it', () => {
  const keys = recordingKeySender();
  keys.tap('leftControl', 'v');
  keys.repeat('backspace', 2);
  expect(keys.sent).toEqual([
    '+leftControl +v -v -leftControl',
    '+backspace -backspace +backspace -backspace',
  ]);
  expect(keys.isOwnKey({ keycode: KEYS.c.hook, pressed: true })).toBe(false);
  expect(keys.isOwnKey({ keycode: KEYS.leftControl.hook, pressed: true })).toBe(true);
});

test('keys that could not be sent leave no echoes to wait for', () => {
  const keys = recordingKeySender();
  keys.failures.push(new Error('no'));
  expect(() => keys.tap('v')).toThrow('no');
  expect(keys.isOwnKey({ keycode: KEYS.v.hook, pressed: true })).toBe(false);
});

test('Windows gets virtual keys; only keys off the first PC keyboard are marked as extended', () => {
  expect(windowsKeyboardInputs(strokesOf('leftShift', 'insert'))).toEqual([
    { virtualKey: 0xa0, flags: 0 },
    { virtualKey: 0x2d, flags: 1 },
    { virtualKey: 0x2d, flags: 3 },
    { virtualKey: 0xa0, flags: 2 },
  ]);
});

test('macOS gets the modifiers with every event, and the key that types the letter now', () => {
  const held = { flags: 0 };
  const dvorak = (key: KeyName) => (key === 'v' ? { hook: 52, mac: 47 } : KEYS[key]);
  expect(macKeyEvents(strokesOf('leftCommand', 'v'), dvorak, held)).toEqual([
    { keycode: 55, pressed: true, flags: 0x100000 },
    { keycode: 47, pressed: true, flags: 0x100000 },
    { keycode: 47, pressed: false, flags: 0x100000 },
    { keycode: 55, pressed: false, flags: 0 },
  ]);
  expect(held.flags).toBe(0);
});
