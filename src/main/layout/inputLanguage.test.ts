import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createKeyboardLayout } from './createKeyboardLayout.ts';
import type { LayoutBackend } from './layoutBackend.ts';
import { type FakeLayoutName, fakeLayoutMap, fakeX11Keyboard } from './layouts.fake.ts';
import { linuxInputMethod } from './linuxInputMethod.ts';
import { categoryForCodePoint, categoryForLanguageCode, classifyLetters } from './scripts.ts';
import { x11LayoutBackend } from './x11LayoutBackend.ts';

test.each([
  ['iw', 'hebrew'],
  ['he', 'hebrew'],
  ['kok', 'devanagari'],
  ['fa', 'arabic'],
  ['sr', 'other'],
  ['kk', 'other'],
  ['de', 'other'],
])('the language %s: %s', (code, category) => {
  expect(categoryForLanguageCode(code)).toBe(category);
});

test.each([
  ['あ', 'no-inline'],
  ['中', 'no-inline'],
  ['é', 'other'],
  ['\u0a95', 'no-inline'],
  ['\u0b95', 'tamil'],
  ['\u0e81', 'lao'],
  ['ж', 'cyrillic'],
])('the letter %s: %s', (letter, category) => {
  expect(categoryForCodePoint(letter.codePointAt(0)!)).toBe(category);
});

test('it takes five letters to tell a script, and the first of two with as many wins', () => {
  expect(classifyLetters([...'abжжжж'])).toBe('other');
  expect(classifyLetters([...'abжжжжж'])).toBe('cyrillic');
  expect(classifyLetters([...'αβγδεжжжжж'])).toBe('greek');
});

describe('on X11', () => {
  const on = (...layouts: FakeLayoutName[]) => {
    const x11 = fakeX11Keyboard(...layouts);
    const env = { GTK_IM_MODULE: undefined };
    return createKeyboardLayout({ platform: 'linux', env, backend: x11LayoutBackend(x11), x11 });
  };
  test.each([
    ['us', 'other', true],
    ['ru', 'cyrillic', false],
    ['il', 'hebrew', false],
  ] as const)('%s: %s', (name, category, isLatin) => {
    const layout = on(name);
    expect(layout.getActiveInputLanguageCategory()).toBe(category);
    expect([layout.isCurrentKeyboardLatin(), layout.getActiveKeyboardLayoutLabel()]).toEqual([isLatin, name]);
  });

  test('of several layouts the label tells the active one', () => {
    expect(on('us', 'ru').getActiveKeyboardLayoutLabel()).toBe('us,ru@0');
  });

  test('an input method in the environment decides', () => {
    const x11 = fakeX11Keyboard('us');
    const env = { GTK_IM_MODULE: 'nimf' };
    const layout = createKeyboardLayout({ platform: 'linux', env, backend: x11LayoutBackend(x11), x11 });
    expect([layout.getActiveInputLanguageCategory(), layout.getActiveCjkLanguage()]).toEqual(['cjk', 'ko']);
  });
});

test('under Wayland the desktop and the typed letters tell', () => {
  const layout = createKeyboardLayout({ platform: 'linux', env: {}, backend: null, x11: null });
  expect([layout.getActiveInputLanguageCategory(), layout.isCurrentKeyboardLatin()]).toEqual([null, null]);
  layout.classifyAndSetWaylandCategory('йцукен');
  layout.setWaylandLayoutHint('ru,us', 'phonetic,', 0);
  expect([layout.getActiveInputLanguageCategory(), layout.isCurrentKeyboardLatin()]).toEqual([
    'cyrillic',
    false,
  ]);
  expect(layout.getActiveKeyboardLayoutLabel()).toBe('ru(phonetic)');
});

describe('elsewhere the system names the language', () => {
  const on = (language: string | null, layout: FakeLayoutName) => {
    const backend: LayoutBackend = {
      system: 'mac',
      active: () => ({ id: layout, capsLock: false }),
      activeMap: () => fakeLayoutMap(layout),
      installedMaps: () => [],
      label: () => 'x'.repeat(40),
      language: () => language,
    };
    return createKeyboardLayout({ platform: 'darwin', env: {}, backend, x11: null });
  };
  test.each([
    ['ja', 'us', 'cjk', 'ja'],
    ['sr', 'ru', 'cyrillic', null],
    ['sr', 'us', 'other', null],
    [null, 'ru', null, null],
  ] as const)('%s with the letters of %s: %s', (language, letters, category, cjk) => {
    const layout = on(language, letters);
    expect([layout.getActiveInputLanguageCategory(), layout.getActiveCjkLanguage()]).toEqual([category, cjk]);
    expect(layout.getActiveKeyboardLayoutLabel()).toHaveLength(32);
  });
});

describe('the input method of a Linux desktop', () => {
  beforeEach(() => {
    vi.useFakeTimers();
  });
  afterEach(() => {
    vi.useRealTimers();
  });

  test('is named by its engine, and only Fcitx 4 has to be asked: in the background, at most once a second', async () => {
    let engine: string | null = 'libpinyin';
    const ask = vi.fn(async () => 'sunpinyin');
    const language = linuxInputMethod({ XMODIFIERS: '@im=fcitx' }, { engine: () => engine }, ask);
    expect(language()).toBe('zh');
    engine = 'keyboard-us';
    expect([language(), ask.mock.calls.length]).toEqual([null, 0]);

    engine = null;
    expect(language()).toBeNull();
    await vi.advanceTimersByTimeAsync(500);
    expect(language()).toBe('zh');
    await vi.advanceTimersByTimeAsync(999);
    language();
    await vi.advanceTimersByTimeAsync(500);
    expect(ask).toHaveBeenCalledTimes(1);
  });

  test('no process starts for those who have none', async () => {
    const ask = vi.fn(async () => '');
    const language = linuxInputMethod({ XMODIFIERS: '@im=ibus' }, { engine: () => null }, ask);
    expect(language()).toBeNull();
    await vi.advanceTimersByTimeAsync(6000);
    expect(ask).not.toHaveBeenCalled();
  });
});
