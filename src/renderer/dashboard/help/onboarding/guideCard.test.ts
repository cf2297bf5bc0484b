// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { GuideStep, OnboardingGuideSnapshot } from '#renderer/dashboard/data/guideStore.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { canTypeOnActiveKeyboard, guideCardMode, guideTryLine } from './guideCard.ts';
import { findStarters, laterSnippets } from './starterSnippets.ts';

const resource = { id: '12', name: 'Greeting', key: 'hi', prefix: ';', type: 'text' as const };

const at = (step: GuideStep | null, more: object = {}, changes: object = {}): OnboardingGuideSnapshot => ({
  userId: 7,
  data: {
    eligible: true,
    resource,
    resourceMissing: false,
    progress: step && { version: 1, step, resourceId: '12', dismissed: false },
    ...more,
  },
  unavailable: false,
  justCompleted: false,
  awaiting: false,
  answered: true,
  ...changes,
});
const closed = { progress: { version: 1, step: 'try', resourceId: '12', dismissed: true } };
const inline = { id: 7, hotkey: 'F8' };
const hotkey = { id: 7, hotkey: 'F8', triggersState: { activationMode: 'hotkey' as const } };

test.each([
  ['nobody is signed in', at(null), {}, 'none'],
  ['a reload is awaited', at('try', {}, { awaiting: true }), inline, 'none'],
  ['nothing was read yet', at(null, {}, { answered: false, data: null }), inline, 'none'],
  ['the service is away', at('try', {}, { unavailable: true }), inline, 'legacy'],
  ['it was never started', at(null), inline, 'start'],
  ['the form was left', at('create', { progress: { step: 'create', resourceId: null } }), inline, 'resume'],
  ['the snippet waits', at('try'), inline, 'try'],
  ['the snippet is gone', at('try', { resource: null, resourceMissing: true }), inline, 'missing'],
  ['it has just expanded', at('done', { eligible: false }, { justCompleted: true }), inline, 'done'],
  ['it was completed before', at('done', { eligible: false }), inline, 'none'],
  ['it was closed', at('try', { ...closed, eligible: false }, { justCompleted: true }), inline, 'none'],
  ['the account is not new', at(null, { eligible: false }), inline, 'legacy'],
  ['the hotkey is not set', at('try'), { ...hotkey, hotkey: null }, 'legacy'],
  ['the hotkey is set', at('try'), hotkey, 'try'],
] as const)('when %s', (_when, guide, user, mode) => {
  expect(guideCardMode({ guide, user, pureWayland: false, hotkeyUnsupported: false })).toBe(mode);
});

test('a session that keeps its keys to itself gets the hint that says so', () => {
  const facts = { guide: at('try'), pureWayland: false, hotkeyUnsupported: true };
  expect(guideCardMode({ ...facts, user: hotkey })).toBe('legacy');
  expect(guideCardMode({ ...facts, user: inline })).toBe('try');
  expect(guideCardMode({ ...facts, user: inline, pureWayland: true })).toBe('legacy');
});

test.each([
  [{}, 'tryInstant', ';hi'],
  [{ inlineExpansionStyle: 'delimiter' }, 'tryDelimiter', ';hi'],
  [{ inlineExpansionStyle: 'delimiter', inlineExpandOnPunctuation: true }, 'tryPunctuation', ';hi'],
  [{ activationMode: 'trigger-based' }, 'tryHotkey', 'hi'],
])('with %j the line is %s', (triggersState, name, literal) => {
  const line = guideTryLine({ id: 7, hotkey: 'F8', triggersState: triggersState as never }, resource);
  expect(line).toMatchObject({ textKey: `onboardingGuide.${name}`, literal });
});

test('only a plain no of the keyboard counts', async () => {
  const asked: string[] = [];
  const bridge = installFakeBridge({
    checkCanTypeChar: (character) => {
      asked.push(character);
      return character === 'é' ? false : null;
    },
  });
  expect(await canTypeOnActiveKeyboard(';hihi')).toBe(true);
  expect(await canTypeOnActiveKeyboard('né!')).toBe(false);
  expect(asked.join('')).toBe(';hiné');
  bridge.answers.checkCanTypeChar = () => Promise.reject(new Error('gone'));
  expect(await canTypeOnActiveKeyboard('é')).toBe(true);
});

const row = (id: number, key: string, more: object = {}) => ({
  id,
  key,
  prefix: null,
  value: 'Text',
  teamId: null,
  companyId: null,
  ...more,
});
const mail = '<p><span data-placeholder="email">Your email</span></p>';

test('the starter snippets are offered as long as they say something', () => {
  const rows = [row(1, 'hello'), row(2, 'hello', { prefix: ';' }), row(3, 'email', { value: mail })];
  expect(findStarters(rows, 'hello')).toMatchObject({ hello: { id: 2 }, mail: { id: 3 } });
  expect(findStarters([row(1, 'hello', { value: ' ' })], 'hello')).toEqual({ hello: null, mail: null });
  expect(findStarters(rows, '').hello).toBeNull();
});

test('the guide turns to the newest snippet of the user’s own', () => {
  const rows = [
    row(4, 'old'),
    row(13, 'one'),
    row(100, 'two'),
    row(101, 'hello'),
    row(102, 'mail', { value: mail }),
    row(103, 'team', { teamId: 5 }),
  ];
  expect(laterSnippets(rows, '12', 'hello').map(({ key }) => key)).toEqual(['two', 'one']);
});
