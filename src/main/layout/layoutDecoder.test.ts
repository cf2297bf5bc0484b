import { afterEach, describe, expect, test, vi } from 'vitest';
import { addLogSink } from '#main/log.ts';
import { createLayoutDecoder } from './layoutDecoder.ts';
import { type FakeLayoutName, fakeLayoutMap, fakeX11Keyboard } from './layouts.fake.ts';
import { x11LayoutBackend } from './x11LayoutBackend.ts';

const LOCK = 2;
const logs: string[] = [];
addLogSink((_level, line) => logs.push(line));
afterEach(() => {
  logs.length = 0;
});

const onX11 = (...layouts: FakeLayoutName[]) => {
  const keyboard = fakeX11Keyboard(...layouts);
  const decoder = createLayoutDecoder(x11LayoutBackend(keyboard));
  decoder.refreshOnKeystroke();
  return { keyboard, decoder };
};

/** Hook codes of keys by what a US keyboard has engraved. */
const KEY = {
  two: 3,
  a: 30,
  q: 16,
  y: 21,
  i: 23,
  o: 24,
  '-': 12,
  '=': 13,
  '`': 41,
  ';': 39,
  "'": 40,
  space: 57,
};

const on = (system: 'win' | 'mac' | 'linux', layout: FakeLayoutName, capsLock = false) => {
  const decoder = createLayoutDecoder({
    system,
    active: () => ({ id: layout, capsLock }),
    activeMap: () => fakeLayoutMap(layout),
    installedMaps: () => [],
    label: () => null,
  });
  decoder.refreshNow();
  return (key: keyof typeof KEY, held = '') =>
    decoder.decode(
      KEY[key],
      held.includes('shift'),
      held.includes('ctrl'),
      held.includes('alt'),
      held.includes('meta'),
    );
};

describe('a key types what the layout says', () => {
  test.each([
    ['de', 'y', '', 'z'],
    ['de', 'y', 'shift', 'Z'],
    ['de', 'q', 'alt', '@'],
    ['de', 'q', 'alt shift', 'Ω'],
    ['de', 'q', 'ctrl', null],
    ['de', 'q', 'meta', null],
    ['de', 'q', 'alt meta', null],
    ['us', 'q', 'alt', null],
    ['ru', 'q', 'shift', 'Й'],
    ['us', 'space', '', ' '],
  ] as const)('%s: %s with "%s"', (layout, key, held, text) => {
    expect(on('linux', layout)(key, held)).toBe(text);
  });

  test('AltGr is Alt, but on Windows Ctrl and Alt', () => {
    const held = ['alt', 'ctrl alt'];
    expect(held.map((keys) => on('mac', 'de')('q', keys))).toEqual(['@', null]);
    expect(held.map((keys) => on('linux', 'de')('q', keys))).toEqual(['@', null]);
    expect(held.map((keys) => on('win', 'de')('q', keys))).toEqual([null, '@']);
  });
});

describe('Caps Lock', () => {
  test.each([
    ['us', 'a', '', 'A'],
    ['us', 'a', 'shift', 'a'],
    ['us', 'two', '', '2'],
    ['us', 'two', 'shift', '@'],
    ['de', 'a', 'alt', 'æ'],
    ['de', '-', '', 'ẞ'],
    ['cz', 'two', '', 'Ě'],
    ['cz', 'two', 'shift', '2'],
    ['tr', "'", '', 'İ'],
    ['tr', 'i', '', 'I'],
    ['ru', 'q', '', 'Й'],
  ] as const)('%s: %s with "%s"', (layout, key, held, text) => {
    expect(on('linux', layout, true)(key, held)).toBe(text);
  });

  test('leaves letters without a capital on their key alone outside X11', () => {
    expect(on('win', 'cz', true)('two')).toBe('ě');
  });
});

test('a dead key gives its accent away once', () => {
  const { decoder } = onX11('de');
  expect(decoder.decode(KEY['='], false, false, false, false)).toBe('');
  expect(decoder.consumeLastDeadKeyChar()).toBe('\u0301');
  expect(decoder.consumeLastDeadKeyChar()).toBeNull();
  expect(decoder.decode(KEY['='], true, false, false, false)).toBe('');
  expect(decoder.consumeLastDeadKeyChar()).toBe('\u0300');
});

describe('the next key is read with the new layout', () => {
  const typed = ({ decoder }: ReturnType<typeof onX11>, keycode: number) => {
    decoder.refreshOnKeystroke();
    return decoder.decode(keycode, false, false, false, false);
  };

  test('after another layout was set up, chosen or changed in place', () => {
    const rig = onX11('us', 'ru');
    const committed = vi.fn();
    rig.decoder.setOnLayoutCommitted(committed);
    expect(rig.decoder.getCurrentLayoutId()).toBe('0:us,ru|:113:97:121');
    expect(typed(rig, KEY.q)).toBe('q');

    rig.keyboard.setState({ group: 1 });
    expect(typed(rig, KEY.q)).toBe('й');
    rig.keyboard.setState({ lockedModifiers: LOCK });
    expect(typed(rig, KEY.q)).toBe('Й');
    rig.keyboard.setState({ group: 0, lockedModifiers: 0 });
    rig.keyboard.use('de');
    expect(typed(rig, KEY.y)).toBe('z');
    expect(rig.decoder.hasAltGrLayer()).toBe(true);
    expect(committed).toHaveBeenCalledTimes(2);

    rig.keyboard.use('de');
    expect(typed(rig, KEY.y)).toBe('z');
    expect(committed).toHaveBeenCalledTimes(2);
  });

  test('a key without the active group types as in its first one', () => {
    const keyboard = fakeX11Keyboard('us', 'ru');
    const { keysymOf } = keyboard;
    keyboard.keysymOf = (keycode, group, level) =>
      keycode === 65 && group > 0 ? 0 : keysymOf(keycode, group, level);
    keyboard.setState({ group: 1 });
    const decoder = createLayoutDecoder(x11LayoutBackend(keyboard));
    expect([typed({ keyboard, decoder }, KEY.space), typed({ keyboard, decoder }, KEY.a)]).toEqual([
      ' ',
      'ф',
    ]);
  });

  test('without a key for it nobody reaches what AltGr types', () => {
    const keyboard = fakeX11Keyboard('de');
    const { keysymOf } = keyboard;
    keyboard.keysymOf = (keycode, group, level) =>
      keycode === 108 ? 0xffea : keysymOf(keycode, group, level);
    const decoder = createLayoutDecoder(x11LayoutBackend(keyboard));
    expect(typed({ keyboard, decoder }, KEY.q)).toBe('q');
    expect([decoder.hasAltGrLayer(), decoder.decode(KEY.q, false, false, true, false)]).toEqual([
      false,
      null,
    ]);
  });

  test('an empty layout is none, and is read again', () => {
    const rig = onX11('none');
    expect(rig.decoder.isAvailable()).toBe(false);
    expect(logs.join()).toContain('linux map built all-null — keeping US fallback, will retry');
    rig.keyboard.use('us');
    expect(typed(rig, KEY.a)).toBe('a');
  });

  test('the last layout serves while the system fails, with one line in the log', () => {
    const rig = onX11('de');
    const { state } = rig.keyboard;
    rig.keyboard.use('us');
    rig.keyboard.state = () => {
      throw new Error('no display');
    };
    expect([typed(rig, KEY.y), typed(rig, KEY.y)]).toEqual(['z', 'z']);
    expect(
      logs.filter((line) => line.includes('refreshLayout failed (keeping last map): no display')),
    ).toHaveLength(1);
    rig.keyboard.state = state;
    expect(typed(rig, KEY.y)).toBe('y');
  });
});

test('without a system to ask there is no layout', () => {
  const decoder = createLayoutDecoder(null);
  decoder.refreshOnKeystroke();
  expect([decoder.isAvailable(), decoder.decode(KEY.a, false, false, false, false)]).toEqual([false, null]);
});
