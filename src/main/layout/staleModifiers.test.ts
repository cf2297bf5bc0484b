import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { modifiersFromMacFlags, modifiersFromWindowsKeys } from '#main/ports/osModifiers.ts';
import { createStaleModifierHealer } from './staleModifiers.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const UP = { shiftKey: false, ctrlKey: false, altKey: false, metaKey: false };
const LETTER = { keycode: 30, ...UP };
const CTRL_LETTER = { ...LETTER, ctrlKey: true };

const rig = (system: typeof UP | null = UP) => {
  const held = { now: system };
  return { held, healer: createStaleModifierHealer(() => held.now) };
};

test('the third key with a modifier that the system reports up comes without it, until a release', () => {
  const { healer } = rig();
  const flags = () => healer.onKeyDown(CTRL_LETTER).ctrlKey;
  expect([flags(), flags(), flags(), flags()]).toEqual([true, true, false, false]);
  expect(CTRL_LETTER.ctrlKey).toBe(true);
  healer.onKeyDown(LETTER);
  expect(flags()).toBe(true);
});

test('one key is enough after sleep or a lock, but not for Shift', () => {
  const { healer } = rig();
  healer.noteSessionTransition();
  const both = { ...CTRL_LETTER, shiftKey: true };
  expect(healer.onKeyDown(both)).toEqual({ ...both, ctrlKey: false });
  vi.advanceTimersByTime(60_000);
  expect(healer.onKeyDown({ ...LETTER, altKey: true }).altKey).toBe(true);
});

test('modifier keys, and keys that the system confirms, prove nothing', () => {
  const { healer, held } = rig();
  for (let count = 0; count < 5; count += 1) healer.onKeyDown({ ...CTRL_LETTER, keycode: 42 });
  healer.onKeyDown(CTRL_LETTER);
  healer.onKeyDown(CTRL_LETTER);
  held.now = { ...UP, ctrlKey: true };
  healer.onKeyDown(CTRL_LETTER);
  held.now = UP;
  expect(healer.onKeyDown(CTRL_LETTER).ctrlKey).toBe(true);
});

test('a modifier key that goes up and stays held in the hook is looked at again', () => {
  const { healer } = rig();
  healer.onKeyUp({ ...CTRL_LETTER, keycode: 29 });
  vi.advanceTimersByTime(40);
  expect(healer.onKeyDown(CTRL_LETTER).ctrlKey).toBe(false);
  healer.onKeyUp({ ...LETTER, keycode: 29 });
  expect(healer.onKeyDown(CTRL_LETTER).ctrlKey).toBe(true);
});

test('events pass as they are where the system can not be asked', () => {
  const { healer } = rig(null);
  for (let count = 0; count < 5; count += 1) expect(healer.onKeyDown(CTRL_LETTER)).toBe(CTRL_LETTER);
});

test('the answers of macOS and Windows', () => {
  expect(modifiersFromMacFlags(0x20000 | 0x100000)).toEqual({ ...UP, shiftKey: true, metaKey: true });
  expect(modifiersFromWindowsKeys((key) => (key === 0x11 || key === 0x5c ? -0x8000 : 1))).toEqual({
    ...UP,
    ctrlKey: true,
    metaKey: true,
  });
});
