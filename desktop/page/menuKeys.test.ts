import { expect, test } from 'vitest';
import { menuChord } from './menuKeys.ts';

test.each([
  [{ key: 'q', ctrlKey: true }, 'Ctrl+Q'],
  [{ key: 'N', ctrlKey: true, shiftKey: true }, 'Ctrl+Shift+N'],
  [{ key: 'F11' }, 'F11'],
  [{ key: 'ArrowLeft', altKey: true }, 'Alt+ArrowLeft'],
  [{ key: 'ArrowLeft', ctrlKey: true }, undefined],
  [{ key: 'v', ctrlKey: true }, undefined],
  [{ key: 'q', ctrlKey: true, altKey: true }, undefined],
  [{ key: 'q' }, undefined],
])('%o', (event, chord) => {
  expect(menuChord(event as KeyboardEvent)).toBe(chord);
});
