import { expect, test } from 'vitest';
import { MAC_MODIFIERS, type MacKeyboard } from '../ports/mac/macKeyboard.ts';
import { createLayoutDecoder } from './layoutDecoder.ts';
import { macLayoutBackend } from './macLayoutBackend.ts';

const LAYOUT = { address: 4096n, length: 2048, keyboardType: 91 };
const { shift, option, command } = MAC_MODIFIERS;

/** Key code and modifiers, and what they type; a number is the state that a dead key leaves. */
const TYPED: Record<string, string | number> = {
  '0,0': 'a',
  [`0,${shift}`]: 'A',
  [`0,${option}`]: 'å',
  [`0,${command}`]: 'a',
  [`14,${option}`]: 7,
  [`34,${option}`]: 8,
  '49,0': ' ',
};
/** With the space bar after the dead key of that state. */
const ACCENTS: Record<number, string> = { 7: '´', 8: ' ' };

const keyboard = (answers: Partial<MacKeyboard> = {}): MacKeyboard => ({
  withActiveLayout: (read) => read(LAYOUT),
  ofEnabledLayouts: (read) => [read(LAYOUT)],
  translate(_layout, keyCode, modifiers, deadKeyState) {
    if (deadKeyState) return { text: ACCENTS[deadKeyState]!, deadKeyState: 0 };
    const typed = TYPED[`${keyCode},${modifiers}`];
    if (typed === undefined) return null;
    return typeof typed === 'number' ? { text: '', deadKeyState: typed } : { text: typed, deadKeyState: 0 };
  },
  capsLock: () => true,
  activeInputSource: () => ({ language: 'de-ch', id: 'com.apple.keylayout.SwissGerman', modeId: null }),
  ...answers,
});

test('the Option key selects the second pair of layers, dead keys tell their accent', () => {
  const decoder = createLayoutDecoder(macLayoutBackend(keyboard()));
  decoder.refreshOnKeystroke();
  expect(decoder.getCurrentLayoutId()).toBe('4096:2048');
  const press = (keycode: number, alt = false) => decoder.decode(keycode, false, false, alt, false);
  expect([press(30), press(30, true), press(18, true), decoder.consumeLastDeadKeyChar()]).toEqual([
    'A',
    'å',
    '',
    '´',
  ]);
  expect([press(23, true), decoder.consumeLastDeadKeyChar()]).toEqual(['', null]);
  expect(decoder.currentMap()?.get(30)).toMatchObject({ cmd: 'a', sc: 0 });
});

test('an input source without a table changes nothing', () => {
  const layouts = { active: true };
  const decoder = createLayoutDecoder(
    macLayoutBackend(keyboard({ withActiveLayout: (read) => (layouts.active ? read(LAYOUT) : null) })),
  );
  decoder.refreshNow();
  layouts.active = false;
  expect([decoder.refreshLayout(), decoder.isAvailable()]).toEqual([true, true]);
});

test.each([
  ['com.apple.inputmethod.Japanese.Roman', true],
  ['com.apple.inputmethod.Japanese.HalfWidthAlnum', true],
  ['com.example.english', true],
  ['com.apple.inputmethod.Japanese.Hiragana', false],
  ['', null],
  [null, null],
])('the mode %s types plain letters: %s', (modeId, plain) => {
  const backend = macLayoutBackend(
    keyboard({ activeInputSource: () => ({ language: 'ja', id: 'x', modeId }) }),
  );
  expect(backend.imeIsAlphanumeric?.()).toBe(plain);
});

test('the label has the language and the name of the layout', () => {
  const backend = macLayoutBackend(keyboard());
  expect([backend.label(), backend.language?.()]).toEqual(['de-ch SwissGerman', 'de']);
});
