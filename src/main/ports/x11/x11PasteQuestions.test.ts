import { expect, test } from 'vitest';
import { pasteQuestions } from './x11PasteQuestions.ts';

test.each([
  ['T', 'nobody has the text'],
  ['U', 'done'],
  ['TTTTTTTTTUTTT', 'done'],
  ['TTU', 'done'],
  ['TUT', 'the page is silent'],
  ['TTUT', 'the page is silent'],
  ['TTTUT', 'the browser has looked'],
  ['TTUTTTTT', 'the browser has looked'],
  ['TTUTTTTTTTTTU', 'done'],
  ['TTUTTTTTTTTTUTTT', 'done'],
])('of a paste that asked for %s: %s', (questions, expected) => {
  const asked = pasteQuestions();
  for (const question of questions) asked.add(question === 'U');
  const state = () => {
    if (asked.isPageSilent()) return 'the page is silent';
    if (asked.isLook()) return 'the browser has looked';
    return asked.texts() > 0 ? 'done' : 'nobody has the text';
  };
  expect(state()).toBe(expected);
});

test('a browser that has just been given the text is not done', () => {
  const asked = pasteQuestions(true);
  for (const isText of [false, true]) asked.add(isText);
  expect(asked.isLook()).toBe(true);
});
