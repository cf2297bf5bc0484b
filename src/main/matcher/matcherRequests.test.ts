import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { Resource } from '#shared/records.ts';
import { matcherRequests } from './matcherRequests.ts';
import { matcherRig, snippet } from './matcherRig.fake.ts';
import { sanitizeInlineMatcherConfig } from './sanitizeInlineMatcherConfig.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('any input becomes a complete configuration', () => {
  const off = { enabled: false, expansionStyle: 'instant', expandOnPunctuation: false };
  expect(sanitizeInlineMatcherConfig(undefined)).toEqual(off);
  const odd = { enabled: 1, expansionStyle: 'soon', expandOnPunctuation: 'true' };
  expect(sanitizeInlineMatcherConfig(odd)).toEqual({ ...off, enabled: true });
});

test('a question about the keyboard never fails, and each failure is logged once', () => {
  const rig = matcherRig();
  const requests = matcherRequests(rig.matcher, rig.deps);
  rig.deps.layout.getStarterPrefixHealAdvice = () => {
    throw new Error('no map');
  };
  for (let asked = 0; asked < 3; asked += 1) {
    expect(requests.readStarterPrefixHealAdvice([';'])).toEqual({
      decided: false,
      needsHeal: false,
      newPrefix: ';',
      keepPrefixes: [],
    });
  }
  expect(rig.logs.filter((line) => line.includes('no map'))).toHaveLength(1);
  rig.close();
});

test('the prefix to teach comes from the snippets of the user who asks', () => {
  const rig = matcherRig({ snippets: ['=sig'] });
  const { readPrefixToTeach } = matcherRequests(rig.matcher, rig.deps);
  expect(readPrefixToTeach({ userId: '1' })).toBe('=');
  expect(readPrefixToTeach({ userId: 2 })).toBe(';');
  rig.close();
});

test('what is typed to find a snippet stays as it is, also before the window’s page has spoken', async () => {
  let isSearch = true;
  const rig = matcherRig({ snippets: [';sig'], deps: { isSnippetSearchInFront: () => isSearch } });
  await rig.settle();
  rig.type(';sig');
  await rig.settle();
  expect([rig.field.text, rig.matcher.isSuggestionSurfaceEnabled()]).toEqual([';sig', false]);
  isSearch = false;
  rig.type(' ;sig');
  await rig.settle();
  expect(rig.field.text).toBe(';sig value of ;sig');
  rig.close();
});

test('a page that wants triggers left as typed speaks only for the program’s own windows', async () => {
  let isOurs = true;
  const rig = matcherRig({ snippets: [';sig'], deps: { ourWindowHasRealFocus: () => isOurs } });
  await rig.settle();
  matcherRequests(rig.matcher, rig.deps).suppressMatcher(true);
  rig.type(';sig');
  await rig.settle();
  expect([rig.field.text, rig.matcher.isSuggestionSurfaceEnabled()]).toEqual([';sig', false]);
  isOurs = false;
  rig.type(' ;sig');
  await rig.settle();
  expect([rig.field.text, rig.matcher.isSuggestionSurfaceEnabled()]).toEqual([';sig value of ;sig', true]);
  rig.close();
});

describe('readiness', () => {
  test.each<[string, Resource[], string | null, object]>([
    ['no snippets yet', [], null, { prefix: ';', prefixSource: 'fresh', reason: 'layout-fresh' }],
    ['a prefix of their own', [snippet('=a')], null, { prefix: '=', prefixSource: 'rows' }],
    ['a prefix with spaces', [snippet('a', { prefix: ' = ' })], null, { prefix: '=', prefixSource: 'rows' }],
    [
      'a prefix inside the key',
      [snippet('a', { key: '=a', prefix: null })],
      null,
      { prefix: '=', prefixSource: 'rows-legacy' },
    ],
    ['bare words only', [snippet('word')], '=', { prefix: null, prefixSource: 'none', reason: 'rows-bare' }],
  ])('%s', (_what, snippets, accountPrefix, expected) => {
    const rig = matcherRig({ snippets });
    rig.matcher.readiness.setAccountPrefix(accountPrefix);
    expect(rig.matcher.readiness.getSnapshot()).toMatchObject(expected);
    rig.close();
  });

  test('the account’s prefix stands in when the keyboard teaches none', () => {
    const rig = matcherRig();
    rig.deps.layout.getPrefixToTeach = () => null;
    rig.matcher.readiness.setAccountPrefix('=');
    expect(rig.matcher.readiness.getSnapshot()).toMatchObject({ prefix: '=', prefixSource: 'account' });
    rig.close();
  });

  test('pages hear of a change once it has settled, and of nothing else', async () => {
    const rig = matcherRig({ snippets: [';sig'] });
    await rig.settle();
    rig.setSnippets(';a', ';b');
    rig.setSnippets(';a', ';b', ';c');
    await rig.settle(299);
    expect(rig.named('ExpansionReadinessChanged')).toHaveLength(1);
    await rig.settle(1);
    rig.setSnippets(';a', ';b', ';c');
    rig.matcher.readiness.notifyLayoutCommitted();
    await rig.settle();
    expect(rig.named('ExpansionReadinessChanged')).toEqual([
      expect.objectContaining({ indexSize: 1 }),
      expect.objectContaining({ indexSize: 3 }),
    ]);
    rig.close();
  });
});
