import { expect, test } from 'vitest';
import type { ScreenRect } from '#main/ports/foregroundWindow.ts';
import { fakeAccessibleTree } from '../ports/linux/accessibleTree.fake.ts';
import { caretPlace, onScreen } from './caretPlace.ts';

const rect = (x: number, y: number, width: number, height: number): ScreenRect => ({ x, y, width, height });

// As seen in Kate, GNOME's editor, Mousepad and gedit.
test.each([
  [
    'Qt counts in larger units',
    'Qt',
    rect(320, 159, 640, 480),
    rect(480, 238, 960, 720),
    [496, 298],
    [744, 447],
  ],
  [
    'GTK 4 counts from the window',
    'GTK',
    rect(0, 0, 700, 520),
    rect(260, 58, 1400, 1040),
    [38, 62],
    [336, 182],
  ],
  ['GTK 3 adds the frame', 'gtk', rect(160, 38, 640, 501), rect(320, 118, 1280, 960), [189, 94], [378, 188]],
  ['or the shadow', 'gtk', rect(654, 318, 952, 801), rect(680, 341, 900, 749), [700, 400], [700, 400]],
  [
    'a dialog before the window',
    'gtk',
    rect(90, 90, 300, 200),
    rect(0, 0, 1366, 700),
    [100, 100],
    [100, 100],
  ],
  ['a Qt window that is another one', 'Qt', rect(0, 0, 300, 300), rect(0, 0, 900, 400), [50, 50], [50, 50]],
] as const)('%s', (_what, toolkit, its, real, [x, y], place) => {
  const found = onScreen(rect(x, y, 1, 16), { toolkit, its, real });
  expect([found?.x, found?.y]).toEqual(place);
});

const ELEMENT = { dest: ':1.2', path: '/field' };
const WINDOW = rect(100, 100, 600, 400);
const treeOf = (character: ScreenRect, toolkit = 'Qt', window = WINDOW) => {
  const field = { focused: true, caret: 1, box: rect(110, 130, 500, 300), characters: { 0: character } };
  return fakeAccessibleTree({ ':1.2': { pid: 7, toolkit, window, elements: { '/field': field } } }).tree;
};

test('a character without a height still tells the line', async () => {
  const caret = { element: ELEMENT, offset: 1, toolkit: 'Qt', window: null, mayGuess: true };
  expect(await caretPlace(treeOf(rect(200, 300, 8, 0)), caret)).toEqual(rect(208, 300, 1, 24));
  expect(await caretPlace(treeOf(rect(0, 0, 0, 0)), caret)).toEqual(rect(110, 130, 1, 24));
  expect(await caretPlace(treeOf(rect(0, 0, 0, 0)), { ...caret, mayGuess: false })).toBeNull();
});

test('where GTK 4 does not know its window, nothing tells where the caret is', async () => {
  const caret = { element: ELEMENT, offset: 1, toolkit: 'GTK', window: WINDOW, mayGuess: true };
  const character = rect(200, 300, 8, 16);
  expect(await caretPlace(treeOf(character, 'GTK', rect(0, 0, 0, 0)), caret)).toBe('refused');
  expect(await caretPlace(treeOf(character, 'GTK', rect(0, 0, 600, 400)), caret)).toEqual(
    rect(308, 400, 1, 16),
  );
});
