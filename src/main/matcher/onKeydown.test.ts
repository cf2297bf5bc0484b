import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createDecodeKey } from './decodeKey.ts';
import { keyEventMatchesChord } from './keyEventMatchesChord.ts';
import { buildKeySets } from './keySets.ts';
import type { OffReminderHooks, SuggestionHooks } from './matcherDeps.ts';
import { HOOK_TABLE, matcherRig } from './matcherRig.fake.ts';
import { newMatcherState } from './matcherState.ts';
import type { OffReminderKey } from './offReminderKey.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const UP = { shiftKey: false, ctrlKey: false, altKey: false, metaKey: false };
const ARROW_UP = 57416;

test('on Windows the two keys of AltGr are no command, but Ctrl alone is', async () => {
  const rig = matcherRig({ snippets: [';é'], deps: { platform: 'win32' } });
  rig.deps.layout.decode = (keycode, _shift, ctrl, alt) => {
    if (keycode === 39) return ';';
    return ctrl && alt && keycode === 18 ? 'é' : null;
  };
  const altGrE = () => {
    rig.press({ keycode: 29, ctrlKey: true });
    rig.press({ keycode: 3640, ctrlKey: true, altKey: true });
    rig.press({ keycode: 18, ctrlKey: true, altKey: true });
  };
  rig.press({ keycode: 39 });
  rig.press({ keycode: 29, ctrlKey: true });
  rig.press({ keycode: 46, ctrlKey: true });
  altGrE();
  await rig.settle();
  expect(rig.expansions).toHaveLength(0);
  rig.press({ keycode: 39 });
  altGrE();
  await rig.settle();
  expect(rig.expansions).toHaveLength(1);
  rig.close();
});

test('a key counts as what the user has made of it', async () => {
  const rig = matcherRig({ snippets: [';g'] });
  const [ESCAPE, CTRL, CAPS_LOCK, G] = [1, 29, 58, 34];
  const typeAcross = async (keycode: number, more = {}) => {
    rig.type(';');
    rig.hook.press({ keycode, ...more });
    rig.press({ keycode: G, ...more });
    rig.hook.release({ keycode });
    await rig.settle();
    return rig.expansions.splice(0).length;
  };
  expect(await typeAcross(CAPS_LOCK)).toBe(1);
  const exchanged = new Map([
    [CAPS_LOCK, CTRL],
    [CTRL, CAPS_LOCK],
  ]);
  rig.deps.layout.actsAs = (keycode) => exchanged.get(keycode) ?? keycode;
  expect(await typeAcross(CAPS_LOCK)).toBe(0);
  expect(await typeAcross(CTRL, { ctrlKey: true })).toBe(1);
  rig.deps.layout.actsAs = (keycode) => (keycode === CAPS_LOCK ? ESCAPE : keycode);
  expect(await typeAcross(CAPS_LOCK)).toBe(0);
  rig.close();
});

describe('the suggestions', () => {
  const suggestions = () => {
    const heard: unknown[] = [];
    const hooks: SuggestionHooks = {
      rebuildSuggestionIndex() {},
      onKeyProcessed: (...report) => heard.push(report),
      onHardKey: (key) => heard.push(key),
      onGlobalPointerDown: () => heard.push('pointer'),
      setWaylandPopupMode() {},
      handleWaylandPopupKey: () => false,
      popupClaimsKey: (key: string) => key === 'up',
    };
    return { heard, hooks };
  };

  test('hear the word, the text before it, and the keys that end both', () => {
    const { heard, hooks } = suggestions();
    const rig = matcherRig({ snippets: [';sig'], deps: { suggestions: hooks } });
    rig.type('a b');
    rig.press({ keycode: 28 });
    rig.hook.click();
    expect(heard).toEqual([
      ['a', false, 'a', false],
      ['', false, 'a ', false],
      ['b', false, 'a b', false],
      'enter',
      ['', false, '', true],
      'pointer',
    ]);
    rig.close();
  });

  test('may take the arrow keys, which then leave the typed text alone', () => {
    const { heard, hooks } = suggestions();
    const rig = matcherRig({ snippets: [';sig'], deps: { suggestions: hooks } });
    rig.type('si');
    rig.press({ keycode: ARROW_UP });
    expect(heard.at(-1)).toEqual(['si', false, 'si', false]);
    rig.press({ keycode: ARROW_UP, shiftKey: true });
    expect(heard.at(-1)).toEqual(['', false, '', true]);
    rig.close();
  });
});

test('the reminder for switched-off expansion hears every key instead of the matcher', () => {
  const fed: OffReminderKey[] = [];
  const offReminder: OffReminderHooks = {
    isActive: () => true,
    hotkey: () => 'CommandOrControl+Shift+S',
    feed: (key) => fed.push(key),
    reset() {},
    endListening() {},
    considerListening() {},
  };
  const rig = matcherRig({ snippets: [';sig'], deps: { offReminder } });
  rig.type('s');
  rig.press({ keycode: 42, shiftKey: true });
  rig.press({ keycode: 31, ctrlKey: true, shiftKey: true });
  rig.press({ keycode: 31, ctrlKey: true });
  rig.press({ keycode: 14 });
  rig.press({ keycode: 79 });
  rig.press({ keycode: 41, altKey: true });
  rig.press({ keycode: 28 });
  expect(fed).toEqual([
    { kind: 'char', ch: 's' },
    { kind: 'ignore' },
    { kind: 'hotkey' },
    { kind: 'reset' },
    { kind: 'backspace' },
    { kind: 'char', ch: '1' },
    { kind: 'ignore' },
    { kind: 'reset' },
  ]);
  expect(rig.matcher.getDiagnostics().bufferLen).toBe(0);
  rig.close();
});

test.each([
  ['', { keycode: 63 }, true],
  ['', { keycode: 31 }, false],
  ['F5', { keycode: 63 }, true],
  ['Alt+F5', { keycode: 63 }, false],
  ['Ctrl + Space', { keycode: 57, ctrlKey: true }, true],
  ['CmdOrCtrl+S', { keycode: 31, ctrlKey: true }, true],
  ['CmdOrCtrl+S', { keycode: 31, ctrlKey: true, shiftKey: true }, false],
  ['Super+S', { keycode: -1, metaKey: true, __waylandKind: 'printable', __waylandChar: 's' }, true],
  ['F5', { keycode: -1, __waylandKind: 'reset', __waylandEvdev: 63 }, true],
] as const)('chord %j and key %j: %s', (chord, key, matches) => {
  const rig = matcherRig();
  const keySets = buildKeySets(HOOK_TABLE);
  const decodeKey = createDecodeKey(rig.deps, newMatcherState(), () => keySets);
  expect(keyEventMatchesChord({ ...UP, ...key }, chord, { platform: 'linux', keySets, decodeKey })).toBe(
    matches,
  );
  rig.close();
});
