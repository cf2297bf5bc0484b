// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import {
  confirmActivation,
  markRealExpansionSeen,
  migrateRealExpansionSeen,
  pasteConfirmsActivation,
  realExpansionSeen,
  statsConfirmActivation,
} from '#renderer/dashboard/expansion/health/activationFlags.ts';
import {
  hasReachedAiTypingStep,
  hasSeenAiTypingIntro,
  isAppTourDone,
  markAiTypingIntroSeen,
  markAppTourDone,
} from './cardFlags.ts';

const broken = {
  getItem() {
    throw new Error('locked');
  },
  setItem() {
    throw new Error('full');
  },
} as unknown as Storage;

beforeEach(() => localStorage.clear());

test('the first activation is told once from each computer, and not when that can not be kept', () => {
  const track = vi.fn();
  expect(confirmActivation(track, { via: 'paste' }, broken)).toBe(false);
  expect(confirmActivation(track, { via: 'paste' })).toBe(true);
  expect(confirmActivation(track, { via: 'statistics' })).toBe(false);
  expect(track.mock.calls).toEqual([['activation_confirmed', { mode: 'inline', via: 'paste' }]]);
});

test('only an expansion after the tutorial, and not the tutorial’s own, confirms it', () => {
  expect(statsConfirmActivation({ tutorialDone: true, resourcesSuccess: 5, baseline: '4' })).toBe(true);
  expect(statsConfirmActivation({ tutorialDone: true, resourcesSuccess: 4, baseline: 4 })).toBe(false);
  expect(statsConfirmActivation({ tutorialDone: 1, resourcesSuccess: 5, baseline: null })).toBe(false);
  expect(pasteConfirmsActivation({ tutorialDone: true, payload: { demo: false } })).toBe(true);
  expect(pasteConfirmsActivation({ tutorialDone: true, payload: { demo: true } })).toBe(false);
  expect(pasteConfirmsActivation({ tutorialDone: true, payload: null })).toBe(false);
});

test('what earlier versions kept counts, once', () => {
  localStorage.setItem('first_expansion_completed', '1');
  migrateRealExpansionSeen();
  expect(realExpansionSeen()).toBe(true);
  localStorage.removeItem('real_expansion_seen');
  migrateRealExpansionSeen();
  expect(realExpansionSeen()).toBe(false);
  expect([markRealExpansionSeen({ demo: true }), markRealExpansionSeen(undefined)]).toEqual([false, false]);
  expect([markRealExpansionSeen({ demo: false }), realExpansionSeen()]).toEqual([true, true]);
});

test('marks belong to one user; without a storage nobody is greeted again', () => {
  markAppTourDone(7);
  markAiTypingIntroSeen(7);
  markAiTypingIntroSeen(undefined);
  expect([isAppTourDone('7'), isAppTourDone(8)]).toEqual([true, false]);
  expect([hasSeenAiTypingIntro(7), hasSeenAiTypingIntro(8), hasSeenAiTypingIntro(7, '1.5.0')]).toEqual([
    true,
    false,
    false,
  ]);
  expect(realExpansionSeen(broken)).toBe(true);
});

test.each([
  [-1, 5, 5, false],
  [3, 2, 4, true],
  [3, 3, 3, true],
  [3, 2, 3, false],
])(
  'the lesson at %i with the tutorial at %i, %i at the furthest, was reached: %s',
  (index, now, most, reached) => expect(hasReachedAiTypingStep(index, now, most)).toBe(reached),
);
