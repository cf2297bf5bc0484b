import { describe, expect, test } from 'vitest';
import { isPasteOver, mayKeysGoOn, type PasteMoment, settlesAfter } from './x11PasteWait.ts';

const QUIET: PasteMoment = {
  sinceKeys: 0,
  awakeFor: 0,
  sinceAnswer: 0,
  texts: 0,
  textsBefore: 1,
  settlesMs: 20,
  isLook: false,
  asksOn: false,
  isPageSilent: false,
  isGone: false,
};

describe('a paste is waited for', () => {
  test.each<[string, Partial<PasteMoment>, 'sinceKeys' | 'awakeFor' | 'sinceAnswer', number]>([
    ['nobody asks, though the application is awake', {}, 'awakeFor', 800],
    ['the application hangs', {}, 'sinceKeys', 10_000],
    ['it has the text', { texts: 1 }, 'sinceAnswer', 20],
    ['it has the text, for which it asked late', { texts: 1, settlesMs: 300 }, 'sinceAnswer', 300],
    ['it asked twice for the one before', { texts: 1, textsBefore: 2 }, 'sinceAnswer', 400],
    ['it has asked as often as before', { texts: 2, textsBefore: 2 }, 'sinceAnswer', 20],
    ['only the browser has looked', { texts: 1, isLook: true }, 'sinceAnswer', 1000],
    ['it has just woken up', { texts: 1, asksOn: true }, 'sinceAnswer', 1000],
    ['the page is busy', { texts: 1, isLook: true, isPageSilent: true }, 'sinceKeys', 5000],
    [
      'the page is busy, however long the browser is awake',
      { isPageSilent: true, awakeFor: 4000 },
      'sinceKeys',
      5000,
    ],
  ])('%s', (_, known, since, ms) => {
    const isOver = (after: number) => isPasteOver({ ...QUIET, ...known, [since]: after });
    expect([isOver(ms - 1), isOver(ms)]).toEqual([false, true]);
  });

  test('until the application has gone, unless it still has to use the text', () => {
    const isOver = (known: Partial<PasteMoment>) => isPasteOver({ ...QUIET, ...known, isGone: true });
    expect([isOver({}), isOver({ isPageSilent: true }), isOver({ texts: 1 })]).toEqual([true, true, false]);
  });
});

test.each<[string, Partial<PasteMoment>, boolean]>([
  ['nobody asks', { awakeFor: 250 }, true],
  ['it may ask yet', { awakeFor: 249 }, false],
  ['it has the text, and may ask again', { awakeFor: 900, texts: 1 }, false],
  ['a page takes them up behind the text', { awakeFor: 250, texts: 1, isLook: true }, true],
])('keys typed behind the paste, when %s, go on: %s', (_, known, expected) => {
  expect(mayKeysGoOn({ ...QUIET, ...known })).toBe(expected);
});

test('who asked late may be as slow again, but not as slow as after hanging', () => {
  expect([
    settlesAfter(20, 5),
    settlesAfter(20, 100),
    settlesAfter(300, 100),
    settlesAfter(20, 9000),
  ]).toEqual([20, 200, 300, 1500]);
});
