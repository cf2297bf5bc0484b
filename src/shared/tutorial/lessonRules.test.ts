import { expect, test } from 'vitest';
import { staticT } from '../translate.ts';
import {
  formatPrefixCombo,
  freshStats,
  shouldShowComboHint,
  stuckCauseFor,
  stuckHintKey,
  triggerKeyHintCaps,
} from './coachHints.ts';
import { keyboardCannotTypeDemo, layoutIdentity, steerActivation } from './keyboardSteering.ts';
import {
  attemptDistance,
  bareWordTyped,
  editedInPlace,
  lessonBeat,
  nearMissVerdict,
  typedOverFill,
  typedShape,
  wrongWordDecision,
} from './lessonRules.ts';

test.each([
  ['hello', { kind: 'near-miss', prefixLen: 0 }],
  ['HELLO', { kind: 'near-miss', prefixLen: 0 }],
  [';hel', { kind: 'has-symbol', prefixLen: 4 }],
  [':hello', { kind: 'wrong-symbol', prefixLen: 0, typedSymbol: ':' }],
  ['   ', { kind: 'empty', prefixLen: 0 }],
  ['helo', { kind: 'other', prefixLen: 0 }],
])('%j against ;hello', (typed, verdict) => {
  expect(nearMissVerdict(typed, ';hello')).toEqual(verdict);
  expect(nearMissVerdict(typed, 'hello').kind).toBe('none');
});

test('the lesson has two parts where a word follows its prefix', () => {
  const usual = { inline: true, literal: ';hello', symbolOpen: false, cannotType: false, expanded: false };
  const beats = [
    {},
    { symbolOpen: true },
    { expanded: true },
    { literal: ';;h' },
    { literal: 'hello' },
    { inline: false },
    { cannotType: true },
  ].map((change) => lessonBeat({ ...usual, ...change }));
  expect(beats).toEqual([1, 2, 0, 0, 0, 0, 0]);
});

test('the bare word may have a full stop, not more letters', () => {
  const typed = ['hello', 'hello.', 'hello ', 'hellos', ';hello', ''];
  expect(typed.map((text) => bareWordTyped(text, ';hello'))).toEqual([true, true, true, false, false, false]);
});

test.each([
  ['hel', 'clear'],
  ['help ', 'now'],
  ['help', 'after-pause'],
  ['hello', 'clear'],
  ['', 'clear'],
])('%j on the way to hello: %s', (value, decision) => {
  const lesson = { beat: 1, full: ';hello', literal: 'hello' } as const;
  const verdict = nearMissVerdict(value, lesson.literal);
  expect(wrongWordDecision({ value, lesson, verdict })).toBe(decision);
  expect(wrongWordDecision({ value, lesson, verdict, composing: true })).toBe('clear');
});

test('the first key after an expansion starts afresh', () => {
  expect(
    ['Thanks!x', 'xThanks!', 'Thanks!', 'Thaanks!', ''].map((now) => typedOverFill(now, 'Thanks!')),
  ).toEqual(['x', 'x', '', 'a', '']);
});

test('only changes before the end count as edited in place', () => {
  const changes: [string, string][] = [
    ['hell', 'hello'],
    ['hello', 'hell'],
    ['help', 'hell'],
    ['hello', ';hello'],
  ];
  expect(changes.map(([before, after]) => editedInPlace(before, after))).toEqual([false, false, false, true]);
});

test('reports hold shapes and distances, never words', () => {
  expect(typedShape('Ab1;')).toBe('Aa0;');
  expect([
    attemptDistance('HELO', 'hello'),
    attemptDistance('', 'hello'),
    attemptDistance('hello', ''),
  ]).toEqual([1, 5, 5]);
});

test.each([
  [{ realWorld: true, cause: 'trie_empty' }, 'stuckHintRealWorldSlow'],
  [{ cause: 'trie_empty', hookBlocked: true }, 'stuckHintTrieEmpty'],
  [{ hookBlocked: true, cause: 'first_char' }, 'stuckHintKeyboardBlockedWindows'],
  [{ macBlock: 'secureInput' }, 'stuckHintMacSecureInput'],
  [{ cause: 'prefix_modifier', hasCombo: true }, 'stuckHintPrefixModifier'],
  [{ cause: 'prefix_modifier' }, 'stuckHintStillNothing'],
  [{}, 'stuckHintStillNothing'],
] as const)('stuck by %j: %s', (stuck, name) =>
  expect(stuckHintKey(stuck)).toBe(`tutorialModal.activateResource.${name}`),
);

test('how the prefix is typed is told by the keys of this system', () => {
  const combo = { symbol: ';', base: 'q', modifier: 'altgr' };
  const t = (_: string, values?: object) => `the ${Object.values(values ?? {})} key`;
  expect(formatPrefixCombo(combo, { isMac: false, t })).toBe('AltGr + q');
  expect(formatPrefixCombo(combo, { isMac: true, t })).toBe('Option (⌥) + q');
  expect(formatPrefixCombo({ ...combo, base: 'ö', modifier: 'relocated' }, { isMac: true, t })).toBe(
    'the ö key',
  );
  expect(shouldShowComboHint(combo, ';hello')).toBe(true);
  expect(shouldShowComboHint(combo, 'hello')).toBe(false);
  expect(shouldShowComboHint({ ...combo, base: ' ' }, ';hello')).toBe(false);
  const due = { trieEmpty: false, prefixCombo: combo, prefixModifierDue: true };
  expect(stuckCauseFor(freshStats(), due)).toBe('timeout');
  expect(stuckCauseFor({ ...freshStats(), typedEvents: 1 }, due)).toBe('prefix_modifier');
});

test('the text says where the keys of the prefix stand', () => {
  const combo = { symbol: ';', base: ',', modifier: 'shift' };
  const tip = (more = {}) =>
    triggerKeyHintCaps({ ...combo, ...more }, { isMac: false, t: (key) => staticT('en', key) });
  expect(tip()).toEqual({
    text: 'Tip: on your keyboard, {{symbol}} is typed with {{key0}} + {{key1}}.',
    caps: { symbol: ';', key: ',', key0: 'Shift', key1: ',' },
  });
  expect(tip({ modifier: 'relocated' }).text).toContain('with the {{key}} key');
});

test('keyboards that compose their letters, or lack the word, get the hotkey', () => {
  const steer = (cat: string | null, more = {}) =>
    steerActivation({ cat, demoWordUntypeable: false, savedMode: null, phase: 'open', ...more });
  expect([steer('thai'), steer('cjk'), steer('cyrillic', { demoWordUntypeable: true })]).toEqual([
    'hotkey',
    'hotkey',
    'hotkey',
  ]);
  expect([
    steer(null),
    steer('other', { savedMode: 'trigger-based' }),
    steer(null, { phase: 'switch' }),
  ]).toEqual(['inline', 'hotkey', null]);
  expect([layoutIdentity('cjk', 'ja'), layoutIdentity('thai', null), layoutIdentity(null, null)]).toEqual([
    'cjk:ja',
    'thai',
    null,
  ]);
  const question = {
    cat: 'other',
    cjkLang: null,
    isLatin: false,
    demoWordUntypeable: false,
    demoKey: 'hello',
  };
  expect(keyboardCannotTypeDemo(question)).toBe(true);
  expect(keyboardCannotTypeDemo({ ...question, cat: 'no-inline', demoKey: 'కల' })).toBe(false);
});
