import { expect, test } from 'vitest';
import { pasteQuestions, type Wanted } from './x11PasteQuestions.ts';

const WANTED: Record<string, Wanted> = { T: 'formats', U: 'text', H: 'other' };

test.each([
  ['T', 'nobody has the text'],
  ['U', 'done'],
  ['TTTTTTTTTUTTT', 'done'],
  ['TTU', 'done'],
  ['TUT', 'the page is silent'],
  ['TTUT', 'the page is silent'],
  ['TTTUT', 'the browser has looked'],
  ['TTUTTTTT', 'the browser has looked'],
  ['TTTTTTTTTUTT', 'the page is halfway'],
  ['TTUTTTTTTTTTU', 'the page is halfway'],
  ['TTUTTTTTTTTTUTTT', 'done'],
  ['TTHTT', 'done'],
])('of a paste that asked for %s: %s', (questions, expected) => {
  const asked = pasteQuestions();
  for (const question of questions) asked.add(WANTED[question]!);
  const state = () => {
    if (asked.isPageSilent()) return 'the page is silent';
    if (asked.isLook()) return 'the browser has looked';
    if (asked.isHalfway()) return 'the page is halfway';
    return asked.texts() > 0 ? 'done' : 'nobody has the text';
  };
  expect(state()).toBe(expected);
});

test('a browser that has just been given the text is not done, unless the page itself has asked', () => {
  const isLook = (wanted: Wanted) => {
    const asked = pasteQuestions(true);
    asked.add('formats');
    asked.add(wanted);
    return asked.isLook();
  };
  expect([isLook('text'), isLook('other')]).toEqual([true, false]);
});
