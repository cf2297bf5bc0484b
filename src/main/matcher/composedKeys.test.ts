import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { InputMethodListener } from '#main/ports/inputMethod.ts';
import { matcherRig } from './matcherRig.fake.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const ENTER = 28;
const KEYS: Record<string, number> = { ';': 39, s: 31, i: 23, g: 34, h: 35, t: 20, o: 24, '\n': ENTER };

/** A field whose keys go through an input method first. */
const typist = (firstEngine: string, snippets: string[]) => {
  let engine = firstEngine;
  let listener!: InputMethodListener;
  let isComposing = false;
  const inputMethod = {
    engine: () => engine,
    isComposing: () => isComposing,
    composesUnheard: async () => false,
    listen(next: InputMethodListener) {
      listener = next;
    },
  };
  const rig = matcherRig({ snippets, deps: { inputMethod } });
  const commit = (text: string) => {
    isComposing = false;
    rig.field.text += text;
    listener.committed(text);
  };

  return {
    rig,
    listener: () => listener,
    commit,
    choose(next: string) {
      engine = next;
    },
    /** The hook tells of the keys before or after the input method has answered. */
    async press(keys: string, { isKept = true, isLate = false, commits = '' } = {}) {
      for (const [index, key] of [...keys].entries()) {
        const answer = () => {
          listener.key(KEYS[key]!, isKept);
          if (commits && index === keys.length - 1) commit(commits);
          else isComposing = isKept;
        };
        if (!isKept) rig.field.text += key;
        if (isLate) answer();
        rig.press({ keycode: KEYS[key]! });
        if (!isLate) answer();
        await vi.advanceTimersByTimeAsync(50);
      }
    },
    async end() {
      await rig.settle();
      rig.close();
      return rig.field.text;
    },
  };
};

describe.each([false, true])('the input method answers before the hook: %s', (isLate) => {
  test('what is composed fires nothing, and only what it becomes is typed', async () => {
    const user = typist('anthy', ['hi', 'o']);
    await user.press('hito\n', { isLate, commits: 'ひと' });
    expect(user.rig.matcher.getClaimPhraseTail()).not.toMatch(/[a-z]/);
    expect(await user.end()).toBe('ひと');
  });

  test('a trigger fires once it stands there, whatever the width of its sign', async () => {
    const user = typist('libpinyin', [';sig']);
    await user.press(';', { isLate, commits: '；' });
    await user.press('sig\n', { isLate, commits: 'sig' });
    expect(await user.end()).toBe('value of ;sig');
  });

  test('an engine that types Latin letters fires as ever', async () => {
    const user = typist('rime', [';sig']);
    await user.press(';sig', { isLate, isKept: false });
    expect(await user.end()).toBe('value of ;sig');
  });
});

test('what a plain layout composes was typed once, and its answers say nothing about later keys', async () => {
  const user = typist('keyboard-fr', ['sig', 'hi']);
  await user.press('s', { isKept: false, isLate: true });
  user.rig.field.text = user.rig.field.text.slice(0, -1);
  user.commit('s');
  await user.press('ig', { isKept: false, isLate: true });
  expect(await user.rig.settle().then(() => user.rig.field.text)).toBe('value of sig');
  user.choose('pinyin');
  await user.press('\nhi\n', { commits: 'hi' });
  expect(await user.end()).toMatch(/value of hi$/);
});

test('a trigger stays once letters follow it of which an input method may make another text', async () => {
  const user = typist('pinyin', ['sig']);
  const typesOn = () => {
    user.rig.type('sig');
    user.rig.press({ keycode: 42 });
    user.rig.field.text += '好';
    user.rig.press({ keycode: KEYS.h! });
    return user.rig.settle();
  };
  await user.press('hi\n', { commits: 'hi' });
  user.choose('keyboard-us');
  user.rig.type(' ');
  await typesOn();
  expect(await user.end()).toBe('hi sig好');
});

test('letters typed before a busy application had the trigger follow it', async () => {
  const user = typist('libpinyin', ['sig']);
  const keys = [...'sig\nhi'].map((key) => KEYS[key]!);
  for (const keycode of keys) user.rig.press({ keycode });
  for (const code of keys.slice(0, 4)) user.listener().key(code, true);
  user.commit('sig');
  await user.rig.settle(100);
  for (const code of keys.slice(4)) user.listener().key(code, true);
  user.commit('嗨');
  expect(await user.end()).toBe('sig嗨');
});

test('in a window that asks no input method a trigger gives way also when letters follow it at once', async () => {
  const user = typist('pinyin', ['sig']);
  await user.press('hi\n', { commits: 'hi' });
  user.choose('keyboard-us');
  user.rig.type(' sight');
  expect(await user.end()).toBe('hi value of sight');
});

test('Latin letters that an input method hands on follow the snippet', async () => {
  const user = typist('libpinyin', ['sig']);
  await user.press('si', { isKept: false });
  user.listener().key(KEYS.g!, false);
  user.listener().key(KEYS.t!, false);
  user.rig.type('gt');
  expect(await user.end()).toBe('value of sigt');
});

test('an application without an input method costs one wait, and a keyboard layout none', async () => {
  const user = typist('pinyin', [';sig', 'hi']);
  user.rig.type(';sig');
  await vi.advanceTimersByTimeAsync(900);
  expect(user.rig.field.text).toBe(';sig');
  await vi.advanceTimersByTimeAsync(300);
  user.rig.type(' hi');
  await vi.advanceTimersByTimeAsync(100);
  expect(await user.end()).toBe('value of ;sig value of hi');

  const latin = typist('xkb:us::eng', [';sig']);
  latin.rig.type(';sig');
  await vi.advanceTimersByTimeAsync(100);
  expect(latin.rig.field.text).toBe('value of ;sig');
  latin.rig.close();
});

describe('where nobody tells of each key', () => {
  const reads = (text: string | null) => ({
    textBeforeCaret: { readLinuxTextBeforeCaret: async () => text, holdGdbusSpawns() {} },
  });
  test.each([
    ['Windows, a composing mode', 'hi', { platform: 'win32' }, false, false],
    ['Windows, a composing mode and signs alone', ';;', { platform: 'win32' }, false, true],
    ['Windows, Latin letters', 'hi', { platform: 'win32' }, true, true],
    ['Linux, the application has no such text', 'hi', reads('ㅗ'), null, false],
    ['Linux, the application has it', 'hi', reads('hi'), null, true],
    ['Linux, the application tells nothing', 'hi', reads(null), null, true],
  ] as const)('%s', async (_what, trigger, deps, alphanumeric, fires) => {
    const rig = matcherRig({ snippets: [trigger], deps });
    Object.assign(rig.layout, { category: 'cjk', alphanumeric });
    rig.type(trigger);
    await rig.settle();
    rig.close();
    expect(rig.expansions.length).toBe(fires ? 1 : 0);
  });
});
