import { expect, onTestFinished, test, vi } from 'vitest';
import { createChordHelper } from './chordHelper.ts';
import { FLAGS_CHANGED, KEY_DOWN, KEY_UP, MODIFIERS as MAC, keyOf as macKeyOf } from './mac/tapEvent.ts';
import { keyOf, MODIFIERS } from './windows/rawKey.ts';

const CTRL = 0xa2;
const WIN = 0x5b;
const A = 0x41;

const rig = (modifiers = MODIFIERS) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const said: string[] = [];
  const down = new Set<number>();
  const helper = createChordHelper({
    modifiers,
    send: (kind) => said.push(kind),
    isDown: (key) => down.has(key),
    release: (keys) => said.push(`release ${keys.join(' ')}`),
    onSpeak: () => said.push('speaks'),
  });
  const press = (...keys: number[]) => {
    for (const key of keys) {
      helper.hear({ key, down: true });
      down.add(key);
    }
  };
  const heard = () => said.splice(0).filter((kind) => kind !== 'kbd-activity');
  return { helper, press, down, said, heard };
};

test('the chord is told from its last key down to its first key up', () => {
  const { helper, press, said, heard } = rig();
  press(CTRL, WIN, WIN);
  expect(said.filter((kind) => kind === 'kbd-activity')).toHaveLength(2);
  expect(heard()).toEqual(['ptt-down', 'speaks']);
  helper.hear({ key: CTRL, down: false });
  expect(heard()).toEqual(['ptt-up']);
});

test('keys whose release nobody tells are let go: on the locked screen, or over a program with more rights', () => {
  const { helper, press, down, heard } = rig();
  press(CTRL, WIN);
  heard();
  helper.hear({ session: 7 });
  expect(heard()).toEqual(['ptt-up', 'session-change']);

  press(CTRL, WIN);
  heard();
  vi.advanceTimersByTime(1000);
  expect(heard()).toEqual([]);
  down.clear();
  vi.advanceTimersByTime(300);
  expect(heard()).toEqual(['ptt-up']);
  expect(vi.getTimerCount()).toBe(0);

  // The letter came up elsewhere; it must not spoil the next chord.
  press(A);
  down.clear();
  vi.setSystemTime(Date.now() + 1000);
  press(CTRL, WIN);
  expect(heard()).toEqual(['ptt-down', 'speaks']);
});

test('a chord counts also where the system is late to say that its first key is down', () => {
  const { helper, heard } = rig();
  for (const key of [CTRL, WIN]) helper.hear({ key, down: true });
  expect(heard()).toEqual(['ptt-down', 'speaks']);
});

test('the program lets go of the chord by a command', () => {
  const { helper, press, heard } = rig();
  press(CTRL, WIN);
  heard();
  helper.commands['force-release']();
  expect(heard()).toEqual([`release ${CTRL} ${WIN}`, 'ptt-up']);
});

test.each([
  ['the left Ctrl', { scanCode: 0x1d, flags: 0, virtualKey: 0x11 }, { key: 0xa2, down: true }],
  ['the right Ctrl comes up', { scanCode: 0x1d, flags: 3, virtualKey: 0x11 }, { key: 0xa3, down: false }],
  ['AltGr', { scanCode: 0x38, flags: 2, virtualKey: 0x12 }, { key: 0xa5, down: true }],
  ['the right Shift', { scanCode: 0x36, flags: 0, virtualKey: 0x10 }, { key: 0xa1, down: true }],
  ['the left Windows key', { scanCode: 0x5b, flags: 2, virtualKey: 0x5b }, { key: 0x5b, down: true }],
  ['part of a longer sequence', { scanCode: 0x2a, flags: 2, virtualKey: 0xff }, null],
  ['the key that keeps the start menu closed', { scanCode: 0, flags: 0, virtualKey: 0xe8 }, null],
])('%s', (_, { scanCode, flags, virtualKey }, key) => {
  const record = Buffer.alloc(16);
  record.writeUInt16LE(scanCode, 0);
  record.writeUInt16LE(flags, 2);
  record.writeUInt16LE(virtualKey, 6);
  expect(keyOf(record)).toEqual(key);
});

const FLAG = { control: 0x1, rightControl: 0x2000, command: 0x8, shift: 0x2 };
const [MAC_CTRL, MAC_RIGHT_CTRL, MAC_COMMAND, CAPS_LOCK, MAC_K] = [59, 62, 55, 57, 40];

test.each<[string, [type: number, key: number, flags: number][], string[]]>([
  [
    'Ctrl+Command',
    [
      [FLAGS_CHANGED, MAC_CTRL, FLAG.control],
      [FLAGS_CHANGED, MAC_COMMAND, FLAG.control | FLAG.command],
      [FLAGS_CHANGED, MAC_CTRL, FLAG.command],
    ],
    ['ptt-down', 'speaks', 'ptt-up'],
  ],
  [
    'the right Ctrl comes up while the left one stays',
    [
      [FLAGS_CHANGED, MAC_CTRL, FLAG.control],
      [FLAGS_CHANGED, MAC_RIGHT_CTRL, FLAG.control | FLAG.rightControl],
      [FLAGS_CHANGED, MAC_COMMAND, FLAG.control | FLAG.rightControl | FLAG.command],
      [FLAGS_CHANGED, MAC_RIGHT_CTRL, FLAG.control | FLAG.command],
    ],
    ['ptt-down', 'speaks'],
  ],
  [
    'another key is held with them',
    [
      [KEY_DOWN, MAC_K, 0],
      [FLAGS_CHANGED, MAC_CTRL, FLAG.control],
      [FLAGS_CHANGED, MAC_COMMAND, FLAG.control | FLAG.command],
      [KEY_UP, MAC_K, FLAG.control | FLAG.command],
    ],
    [],
  ],
  [
    'Caps Lock is no key of a chord',
    [
      [FLAGS_CHANGED, CAPS_LOCK, 0x10000],
      [FLAGS_CHANGED, MAC_CTRL, 0x10000 | FLAG.control],
      [FLAGS_CHANGED, MAC_COMMAND, 0x10000 | FLAG.control | FLAG.command],
    ],
    ['ptt-down', 'speaks'],
  ],
])('a Mac tells: %s', (_, events, expected) => {
  const { helper, down, heard } = rig(MAC);
  for (const event of events) {
    const news = macKeyOf(...event);
    if (!news) continue;
    helper.hear(news);
    if (news.down) down.add(news.key);
    else down.delete(news.key);
  }
  expect(heard()).toEqual(expected);
});
