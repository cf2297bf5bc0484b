import { expect, test } from 'vitest';
import type { LayoutAdviceReport, SymbolFact } from '#shared/selfTest.ts';
import { QUICK_CHECK_LAYOUTS } from './quickCheckLayouts.ts';
import { expectedSemicolon, layoutsFor, SWEEP_LAYOUTS } from './sweepLayouts.ts';
import {
  judgeAdvice,
  judgeCompose,
  judgeDecode,
  judgeExpand,
  judgeHotkeyExpand,
  judgeSuggest,
  judgeTier2,
  judgeTutorialField,
  type RowStatus,
  rowStatus,
  runStatus,
  summarize,
} from './verdicts.ts';

const rowNamed = (id: string) => layoutsFor('linux', [], [id])[0]!;

test('each system walks the layouts that it has', () => {
  const count = (platform: string, tiers = ['0', '1'], ids: string[] = []) =>
    layoutsFor(platform, tiers, ids).length;
  expect([count('win32'), count('linux'), count('darwin')]).toEqual([50, 55, 50]);
  expect([count('linux', ['0']), count('linux', ['2'])]).toEqual([12, 0]);
  expect(layoutsFor('linux', [], ['US+IL', 'fr', 'none']).map(({ id }) => id)).toEqual(['fr', 'us+il']);
  expect(expectedSemicolon(rowNamed('ie'), 'win32')).toBeNull();
  expect(expectedSemicolon(rowNamed('de'), 'linux')).toEqual(['shift', 'altgr']);
  expect(QUICK_CHECK_LAYOUTS).toHaveLength(69);
  expect(new Set(SWEEP_LAYOUTS.map(({ id }) => id)).size).toBe(52);
});

const fact = (findability: SymbolFact['findability']): SymbolFact => ({
  base: findability === 'home' || findability === 'relocated',
  any: findability !== 'none',
  combo: null,
  home: findability === 'home',
  findability,
});
const stay = { decided: true, needsHeal: false, newPrefix: ';', keepPrefixes: [';'] };
const healTo = (newPrefix: string) => ({ decided: true, needsHeal: true, newPrefix, keepPrefixes: [] });
const undecided = { ...stay, decided: false };

const report = (more: Partial<LayoutAdviceReport> = {}): LayoutAdviceReport => ({
  ok: true,
  klid: null,
  label: 'us',
  layoutId: 'us',
  category: 'other',
  cjk: null,
  isLatin: true,
  mapScript: 'other',
  usable: true,
  mapSize: 48,
  composable: {},
  advice: stay,
  teach: ';',
  adviceHere: stay,
  teachHere: ';',
  foreground: null,
  symbols: { ';': fact('home'), '=': fact('home'), ',': fact('home') },
  ...more,
});

test('the place of ";" is compared with what was measured', () => {
  const status = (id: string, found: SymbolFact['findability']) =>
    judgeDecode(rowNamed(id), 'linux', report({ symbols: { ';': fact(found) } })).status;
  expect([status('us', 'home'), status('us', 'shift'), status('us+il', 'none')]).toEqual([
    'pass',
    'fail',
    'warn',
  ]);
  expect(judgeDecode(rowNamed('us'), 'linux', null).status).toBe('fail');
  expect(judgeDecode(rowNamed('us'), 'linux', report({ usable: false })).data).toEqual({ mapSize: 48 });
});

test('a letter that the layout can not make fails it; one that nobody knows of warns', () => {
  const status = (composable: Record<string, boolean | null>) =>
    judgeCompose({ ...rowNamed('us'), compose: ['ä', 'ö'] }, report({ composable })).status;
  expect([status({ ä: true, ö: true }), status({ ä: true, ö: false }), status({ ä: true })]).toEqual([
    'pass',
    'fail',
    'warn',
  ]);
  expect(judgeCompose(rowNamed('us'), report()).status).toBe('n/a');
});

const nowhere = { ';': fact('none'), '=': fact('none'), ',': fact('none') };

test.each([
  ['keeps what is at home', {}, null, 'pass', /keeps ";"/],
  ['stays undecided', { adviceHere: undecided }, null, 'fail', /UNDECIDED/],
  [
    'has nothing to choose from',
    { adviceHere: undecided, symbols: nowhere },
    null,
    'pass',
    /hotkey path only/,
  ],
  [
    'moves what a Latin keyboard has printed elsewhere',
    { symbols: { ';': fact('relocated') }, adviceHere: healTo('=') },
    null,
    'fail',
    /PRINTED/,
  ],
  [
    'leaves what nobody finds on another keyboard',
    { symbols: { ';': fact('relocated'), '=': fact('home') }, mapScript: 'hebrew' as const },
    null,
    'fail',
    /nobody finds it there/,
  ],
  ['leaves what can not be typed', { symbols: { ';': fact('none') } }, null, 'fail', /left the rows on it/],
  [
    'moves to and fro',
    { symbols: { ';': fact('none'), '=': fact('home') }, adviceHere: healTo('='), teachHere: '=' },
    healTo(','),
    'fail',
    /does not converge/,
  ],
  [
    'teaches something else',
    { symbols: { ';': fact('none'), '=': fact('home') }, adviceHere: healTo('=') },
    stay,
    'fail',
    /lesson does not match/,
  ],
  [
    'moves once',
    { symbols: { ';': fact('none'), '=': fact('home') }, adviceHere: healTo('='), teachHere: '=' },
    stay,
    'pass',
    /heals ";" to "="/,
  ],
])('advice that %s', (_what, more, convergence, status, detail) => {
  const verdict = judgeAdvice(rowNamed('us'), report(more), ';', convergence);
  expect([verdict.status, verdict.detail]).toEqual([status, expect.stringMatching(detail)]);
});

test('a layout of the registry without any prefix only warns', () => {
  const bare = report({ adviceHere: undecided, symbols: nowhere });
  expect(judgeTier2('00000409', 'Some', bare).status).toBe('warn');
  expect(judgeTier2('00000409', 'Some', report()).status).toBe('pass');
});

const lesson = {
  demoArmedMs: 100,
  literal: ';hello',
  typedLiteral: ';hello',
  typedBareWord: 'hello',
  bareWordMatched: true,
  bareWordExpandedChars: 10,
  bareWordDemo: true,
  bareWordForgiven: true,
  nearMissKind: 'near-miss',
  shape: 'aaaaa',
  literalExpandedChars: 10,
  expectedChars: 10,
  comboHintShown: false,
  comboHintExpected: false,
};

test.each([
  [{}, 'pass'],
  [{ literalExpandedChars: null }, 'fail'],
  [{ literalExpandedChars: 9 }, 'fail'],
  [{ bareWordDemo: false }, 'fail'],
  [{ comboHintExpected: true }, 'fail'],
  [{ comboHintShown: true }, 'warn'],
  [{ demoArmedMs: 2001 }, 'warn'],
])('a lesson with %j: %s', (more, status) =>
  expect(judgeTutorialField({ ...lesson, ...more }).status).toBe(status),
);

test('white space may arrive otherwise; an empty text never passes', () => {
  const typed = { literal: ';a', sawKeys: true, fired: true, beaconChars: 3, error: null };
  const status = (fieldValue: string, expectedValue: string) =>
    judgeExpand({ ...typed, fieldValue, expectedValue }).status;
  expect([status(' a  b\n', 'a b'), status('', ''), status(';a', 'a b')]).toEqual(['pass', 'fail', 'fail']);
});

test('a keyboard that composes its own letters is no failure of the hotkey', () => {
  const pressed = {
    word: 'abcd',
    expectedValue: 'Text',
    fieldValue: 'Text',
    pressed: true,
    aborted: null,
    resolvedKey: 'abcd',
    resolvedLocally: true,
  };
  const status = (typedWord: string, ownWord: boolean) =>
    judgeHotkeyExpand({ ...pressed, typedWord, ownWord }).status;
  expect([status('abcd', true), status('xy', true), status('xy', false)]).toEqual(['pass', 'skip', 'fail']);
});

test('suggestions must hold the snippet, and none may come where nothing can be typed', () => {
  const shown = {
    expectSuggestions: true,
    inlineItems: [';hello'],
    recallItems: ['hello'],
    inlineVisible: true,
    recallVisible: true,
    expectedKey: 'hello',
  };
  const status = (more: object) => judgeSuggest({ ...shown, ...more }).status;
  expect([
    status({}),
    status({ inlineItems: [';other'] }),
    status({ recallItems: [] }),
    status({ expectSuggestions: false }),
  ]).toEqual(['pass', 'fail', 'warn', 'fail']);
});

test('a row is as bad as its worst check, unless it was skipped', () => {
  const check = (status: 'pass' | 'warn' | 'fail' | 'n/a') => ({ status, detail: '' });
  const open = { steered: false, skipped: null };
  expect(rowStatus({ a: check('pass'), b: check('warn') }, open)).toBe('warn');
  expect(rowStatus({ a: check('warn') }, { steered: true, skipped: null })).toBe('steer');
  expect(rowStatus({ a: check('fail') }, { steered: true, skipped: null })).toBe('fail');
  expect(rowStatus({ a: check('fail') }, { steered: false, skipped: 'no map' })).toBe('skip');
  expect(rowStatus({ a: check('n/a') }, open)).toBe('skip');
});

test.each([
  [[], [], 'PASS'],
  [['pass', 'steer', 'skip'], [], 'PASS'],
  [['skip', 'skip'], [], 'FAIL'],
  [['pass', 'fail'], [], 'FAIL'],
  [['pass'], ['expansion_failed'], 'FAIL'],
] as [RowStatus[], string[], string][])('rows %j with events %j: %s', (rows, events, status) =>
  expect(runStatus(summarize(rows.map((one) => ({ status: one }))), events, false)).toBe(status),
);
