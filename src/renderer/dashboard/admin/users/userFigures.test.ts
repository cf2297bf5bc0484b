import { expect, test } from 'vitest';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { layoutDisplayName } from './layoutDisplayName.ts';
import {
  churnExpansionsOf,
  consentOf,
  expansionSplitOf,
  tutorialOutcomeOf,
  tutorialStepsOf,
} from './userFigures.ts';

const user = (triggersState: object, rest: object = {}) =>
  ({ triggersState, ...rest }) as unknown as AdminAccount;

test.each([
  [{}, ['0', '0']],
  [{ demoExpansions: 5 }, ['?', '?']],
  [{ demoSingleExpansions: 3 }, ['3', '—']],
  [{ demoSingleExpansions: 3, demoBareExpansions: 1 }, ['1', '0']],
  [{ demoBareExpansions: '7.9', demoSymbolExpansions: -2 }, ['7', '0']],
])('the lessons %j show as %j', (state, steps) => {
  const { step1, step2 } = tutorialStepsOf(user(state));
  expect([step1, step2]).toEqual(steps);
});

test('what older programs did not tell by lesson is counted apart', () => {
  expect(tutorialStepsOf(user({ demoExpansions: 5, demoBareExpansions: 2 })).unsplit).toBe(3);
});

test.each([
  [{}, {}, { kind: 'none' }],
  [{}, { resourcesTutorial: true }, { kind: 'unknown' }],
  [{ tutorialOutcome: { outcome: 'left' } }, { resourcesTutorial: true }, { kind: 'unknown' }],
  [
    { tutorialOutcome: { outcome: 'skipped', stepNumber: 2.5, step: 'bare' } },
    { resourcesTutorial: true },
    { kind: 'skipped', step: 'bare', stepNumber: null, at: null },
  ],
])('the tutorial of %j with %j ended as %j', (state, rest, outcome) => {
  expect(tutorialOutcomeOf(user(state, rest))).toEqual(outcome);
});

test('more expansions in the tutorial than in all leave none that are real', () => {
  expect(expansionSplitOf(user({ demoExpansions: 6 }, { resourcesSuccess: 4 }))).toMatchObject({ real: 0 });
});

test.each([
  [{}, { kind: 'none' }],
  [
    { had_expanded: false, expansions: 10 },
    { kind: 'total', total: 10 },
  ],
  [
    { had_expanded: true, expansions: 3, demo_expansions: 5 },
    { kind: 'upper-bound', total: 3, demo: 5, realMax: 0 },
  ],
])('who left with %j had %j', (left, expansions) => expect(churnExpansionsOf(left)).toEqual(expansions));

test('only the two answers count as consent', () => {
  const answers = ['granted', 'denied', 'GRANTED', '', undefined];
  expect(answers.map((telemetryConsent) => consentOf({ telemetryConsent } as AdminAccount))).toEqual([
    'granted',
    'denied',
    null,
    null,
    null,
  ]);
});

test.each([
  [null, '-'],
  ['0000040C', 'French (AZERTY) (0000040C)'],
  ['DE', 'German (DE)'],
  ['zh-Hans Pinyin', 'Chinese (Simpl.) (zh-Hans Pinyin)'],
  ['us(intl)', 'us(intl)'],
  ['constructor', 'constructor'],
])('the layout %j is called %j', (layout, name) => expect(layoutDisplayName(layout)).toBe(name));
