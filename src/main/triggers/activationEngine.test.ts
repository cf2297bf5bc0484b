import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { snippetRows } from '#main/matcher/snippetRows.fake.ts';
import { codePoints } from '#shared/text.ts';
import { ActivationEngine } from './activationEngine.ts';
import { chordSignature } from './chords.ts';
import { compilePatterns } from './compile.ts';
import { conditionsMatch } from './patternConditions.ts';
import { runAtOnce } from './slices.ts';
import type { SnippetRow } from './triggerPattern.ts';

const engineOf = (literals: string[], fireMode: 'instant' | 'delimiter' = 'instant') => {
  const engine = new ActivationEngine();
  engine.rebuild(snippetRows(...literals), { fireMode, mode: 'inline' });
  return engine;
};

describe('instant', () => {
  test.each<[typed: string, triggers: string[], matched: string | null, name?: string]>([
    // Case
    [';SIG', [';sig'], ';SIG'],
    [';sig', [';Sig'], null],
    [';Sig', [';Sig', ';sig'], ';Sig', ';sig'],
    // Bare words start a word, symbols fire anywhere
    ['xsig', ['sig'], null],
    ['x sig', ['sig'], 'sig'],
    ['sig', ['sig'], 'sig'],
    ['x.sig', ['sig'], null],
    ['abc;sig', [';sig'], ';sig'],
    // The longest wins
    ['a ;ab', ['ab', ';ab', 'b'], ';ab'],
    // Accents
    [';cafe', [';café'], ';cafe', ';café'],
    [';cafe', [';café', ';cafe'], ';cafe', ';cafe'],
    [';cafe', [';café', ';cafè'], null],
    [';café', [';cafe'], ';café', ';cafe'],
    [';café', [';cafe', ';cafeteria'], null],
    [';CAFÉ', [';cafe'], ';CAFÉ', ';cafe'],
    ['cafe', ['café'], 'cafe', 'café'],
    [';cafe\u0301', [';café'], ';café', ';café'],
    // Letters that have no decomposition, a syllable made of parts, and a letter with two parts in lower case
    [';ŁÓDŹ', [';lodz'], ';ŁÓDŹ', ';lodz'],
    [';각', [';각'], ';각'],
    ['x ;İs', [';is'], ';İs', ';is'],
    // Characters outside the basic plane count once
    ['𝒳ok', ['ok'], null],
    ['𝒳 👍ok', ['👍ok'], '👍ok'],
    [';😀', [';😀'], ';😀'],
    ['constructor', ['constructor'], 'constructor'],
  ])('%j with %j matches %j', (typed, triggers, matched, name) => {
    const match = engineOf(triggers).onInstant(typed);
    expect(match?.matchedString ?? null).toBe(matched);
    if (matched !== null) expect(match?.deleteLength).toBe(codePoints(matched).length);
    if (name) expect(match?.resource.name).toBe(name);
  });

  test('says that a longer trigger may follow, and "longest" waits for it', () => {
    const engine = engineOf([';sig', ';sig2', ';Sigma']);
    expect(engine.onInstant(';sig')).toMatchObject({ matchedString: ';sig', extendable: true });
    expect(engine.onInstant(';sig2')).toMatchObject({ matchedString: ';sig2', extendable: false });
    engine.setPolicy('longest');
    expect(engine.onInstant(';sig')).toBeNull();
    expect(engine.onInstant(';sig2')?.matchedString).toBe(';sig2');
  });

  test('never matches in a password field', () => {
    const engine = engineOf([';sig']);
    engine.setContext({ fieldClass: 'password' });
    expect(engine.onInstant(';sig')).toBeNull();
    engine.setContext(null);
    expect(engine.onInstant(';sig')).not.toBeNull();
  });

  test('rows without a key or with a blank value never match, special blanks do, and a failed rebuild keeps the triggers', () => {
    const engine = new ActivationEngine();
    const [sig, keyless, blank, empty, special, code, picture] = snippetRows(
      ...[';sig', ';', ';blank', ';empty', ';nbsp', ';code', ';img'],
    );
    const rows = [
      sig!,
      { ...keyless!, key: '' },
      { ...blank!, value: ' \n' },
      { ...empty!, value: '<p></p>\n<p><br></p>' },
      { ...special!, value: '<p>&nbsp;</p>' },
      { ...code!, value: '<p></p>', type: 'code' },
      { ...picture!, value: '<p><img src="data:,"></p>' },
    ];
    engine.rebuild(rows, { fireMode: 'instant', mode: 'inline' });
    expect(engine.matchStrings.toSorted()).toEqual([';code', ';img', ';nbsp', ';sig']);
    const broken = [null as unknown as SnippetRow];
    expect(() => engine.rebuild(broken, { fireMode: 'instant', mode: 'inline' })).toThrow();
    expect(engine.onInstant(';sig')).not.toBeNull();
  });
});

test('in the delimiter style only a delimiter fires, and it is deleted too', () => {
  const engine = engineOf([';sig'], 'delimiter');
  expect(engine.onInstant(';sig')).toBeNull();
  expect(engine.onDelimiter(';sig')).toMatchObject({ matchedString: ';sig', deleteLength: 5 });
  expect(engineOf([';sig']).onDelimiter(';sig')).toBeNull();
});

test('the answer is the longest trigger that the text ends with, whatever the triggers', () => {
  const letters = fc.string({ unit: fc.constantFrom('a', 'b', ';', 'ü'), minLength: 1, maxLength: 6 });
  fc.assert(
    fc.property(fc.uniqueArray(letters, { maxLength: 12 }), letters, (keys, typed) => {
      const triggers = keys.map((key) => `;${key}`);
      const plain = triggers.filter((trigger) => typed.endsWith(trigger));
      const longest = Math.max(0, ...plain.map((trigger) => trigger.length));
      const match = engineOf(triggers).onInstant(typed);
      expect(match?.matchedString.length ?? 0).toBeGreaterThanOrEqual(longest);
      if (match) expect(typed.endsWith(match.matchedString)).toBe(true);
    }),
  );
});

test('a chord fires the first snippet that it may fire here', () => {
  const engine = new ActivationEngine();
  engine.rebuild(snippetRows(';one', ';two'), {
    fireMode: 'instant',
    mode: 'hotkey',
    globalShortcut: { mods: ['shift', 'ctrl', 'hyper'], key: 'K' },
  });
  expect(engine.typedCount).toBe(0);
  expect(engine.onChord('ctrl+shift+k')?.pattern.id).toBe('legacy-hotkey:1');
  expect(chordSignature({ mods: ['meta', 'ctrl'], key: 'A' })).toBe('ctrl+meta+a');
});

test('patterns of every kind offer their own text', () => {
  const resource = snippetRows('x').map(({ key: _key, ...row }) => ({ ...row, variableChoices: null }))[0]!;
  const steps = compilePatterns(
    [
      { resource, pattern: { id: '1', kind: 'prefix', affix: ';', body: 'a' } },
      { resource, pattern: { id: '2', kind: 'suffix', affix: '!', body: 'b' } },
      { resource, pattern: { id: '3', kind: 'word', body: 'c' } },
      { resource, pattern: { id: '4', kind: 'raw', affix: 'd' } },
      { resource, pattern: { id: '5', kind: 'raw', body: 'e', enabled: false } },
      { resource, pattern: { id: '6', kind: 'shortcut' } },
    ],
    'instant',
  );
  expect(runAtOnce(steps).typed.map(({ matchString }) => matchString)).toEqual([';a', 'b!', 'c', 'd']);
});

test.each([
  [undefined, {}, true],
  [{ apps: [{ id: 'code', titleIncludes: 'Main' }] }, { appId: 'code', appTitle: 'src/main.ts' }, true],
  [{ apps: [{ id: 'code', titleIncludes: 'Main' }] }, { appId: 'code' }, false],
  [{ apps: [{ id: 'code' }], appsMode: 'exclude' as const }, { appId: 'code' }, false],
  [{ apps: [{ id: 'code' }], appsMode: 'exclude' as const }, {}, true],
  [{ scripts: ['latin'] }, {}, false],
  [{ layouts: ['us'], direction: 'ltr' }, { layout: 'us', direction: 'rtl' }, false],
])('conditions %j in %j: %s', (conditions, context, allowed) => {
  expect(conditionsMatch(conditions, context)).toBe(allowed);
});
