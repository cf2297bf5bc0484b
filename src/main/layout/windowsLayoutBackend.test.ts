import { describe, expect, test } from 'vitest';
import type { WindowsKeyboard } from '../ports/windows/windowsKeyboard.ts';
import { createLayoutDecoder } from './layoutDecoder.ts';
import { createLayoutUsage } from './layoutUsage.ts';
import { buildWindowsLayoutMap, windowsLayoutBackend } from './windowsLayoutBackend.ts';

const FRENCH = 0x040c040cn;
const GERMAN = 0x04070407n;
const JAPANESE = 0x04110411n;

const SHIFT = 0x10;
const ALT = 0x12;

/** By scan code: the virtual key, and its texts alone, with Shift and with AltGr; "dead ^" is a dead key. */
const KEYS: Record<string, Record<number, [virtualKey: number, ...texts: string[]]>> = {
  [String(FRENCH)]: {
    3: [0x32, 'é', '2', 'dead ~'],
    16: [0x41, 'a', 'A'],
    26: [0xdd, 'dead ^', 'dead ¨'],
    30: [0x51, 'q', 'Q', '\x01'],
    53: [0xdf, '!', '§'],
    57: [0x20, ' ', ' '],
  },
  [String(GERMAN)]: { 16: [0x51, 'q', 'Q', '@'], 21: [0x5a, 'z', 'Z'], 44: [0x5a, 'y', 'Y'] },
  [String(JAPANESE)]: {},
};

const keyboardOf = (layout: bigint, answers: Partial<WindowsKeyboard> = {}): WindowsKeyboard => ({
  foregroundLayout: () => layout,
  installedLayouts: () => [FRENCH, GERMAN, JAPANESE, 0n],
  virtualKeyOf: (scanCode, handle) => KEYS[String(handle)]![scanCode]?.[0] ?? 0,
  translate({ scanCode }, held, handle) {
    const [, ...texts] = KEYS[String(handle)]![scanCode]!;
    const text =
      texts[held.includes(ALT) ? (held.includes(SHIFT) ? 3 : 2) : Number(held.includes(SHIFT))] ?? '';
    return text.startsWith('dead ') ? { count: -1, text: text.slice(5) } : { count: text.length, text };
  },
  capsLock: () => false,
  layoutName: () => '0000040C',
  askInputMethod: () => null,
  ...answers,
});

const backendOf = (keyboard: WindowsKeyboard) =>
  windowsLayoutBackend(keyboard, createLayoutUsage({ testMode: true }));

test('a letter is found under the code that the hook gives to its virtual key', () => {
  const map = buildWindowsLayoutMap(keyboardOf(FRENCH), FRENCH);
  expect(map.get(30)).toMatchObject({ base: 'a', shift: 'A', altgr: null, isAlpha: true, sc: 16 });
  expect(map.get(16)).toMatchObject({ base: 'q', altgr: null });
  expect(map.get(3)).toMatchObject({ base: 'é', deadAltgr: true, deadCharAltgr: '~' });
  expect(map.get(27)).toMatchObject({ base: null, deadBase: true, deadCharBase: '^', deadCharShift: '¨' });
  expect(map.get(0x7d)).toMatchObject({ base: '!' });
  expect(map.size).toBe(6);
});

test('of two keys with one virtual key the first counts', () => {
  expect(buildWindowsLayoutMap(keyboardOf(GERMAN), GERMAN).get(44)).toMatchObject({ base: 'z', sc: 21 });
});

test('the layout of the application in front is followed, AltGr is Ctrl and Alt', () => {
  let layout = FRENCH;
  const decoder = createLayoutDecoder(backendOf(keyboardOf(FRENCH, { foregroundLayout: () => layout })));
  decoder.refreshOnKeystroke();
  expect([decoder.getCurrentLayoutId(), decoder.decode(16, false, false, false, false)]).toEqual([
    '67896332',
    'q',
  ]);
  layout = GERMAN;
  decoder.refreshOnKeystroke();
  expect(decoder.decode(16, false, true, true, false)).toBe('@');
});

test('only layouts in use are listed, unless all are asked for', () => {
  const backend = backendOf(keyboardOf(GERMAN));
  backend.active();
  expect(backend.installedMaps(false)).toHaveLength(1);
  expect(backend.installedMaps(true)).toHaveLength(3);
});

describe('what Windows says about the language', () => {
  test.each([
    [GERMAN, ''],
    [JAPANESE, 'ja'],
    [0xf0020419n, 'ru'],
  ])('%s: %s', (layout, language) => {
    expect(backendOf(keyboardOf(layout)).language?.()).toBe(language);
  });

  test.each([
    ['closed', 0, 1, true],
    ['open for plain letters', 1, 8, true],
    ['composing', 1, 9, false],
    ['hanging', null, null, null],
    ['hanging in the midst', 1, null, null],
  ])('an input method that is %s', (_state, isOpen, conversionMode, plain) => {
    const answers = { isOpen, conversionMode };
    const backend = backendOf(keyboardOf(JAPANESE, { askInputMethod: (question) => answers[question] }));
    expect(backend.imeIsAlphanumeric?.()).toBe(plain);
  });
});
