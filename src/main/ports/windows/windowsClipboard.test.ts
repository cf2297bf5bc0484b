import { expect, test } from 'vitest';
import { readOnceChanged, windowsLines } from './windowsClipboard.ts';

test('the clipboard is opened once for each change, and again while it holds no text', async () => {
  const system = { text: 'first', changes: 1 as number | null, opened: 0 };
  const read = readOnceChanged(
    async () => {
      system.opened += 1;
      return system.text;
    },
    () => system.changes,
  );
  const readTwice = async () => {
    const before = system.opened;
    return [await read(), await read(), system.opened - before];
  };

  expect(await readTwice()).toEqual(['first', 'first', 1]);
  Object.assign(system, { text: 'second', changes: 2 });
  expect(await readTwice()).toEqual(['second', 'second', 1]);
  // An application has emptied it and is about to write.
  Object.assign(system, { text: '', changes: 3 });
  expect(await readTwice()).toEqual(['', '', 2]);
  system.text = 'third';
  expect(await readTwice()).toEqual(['third', 'third', 1]);
  system.changes = null;
  expect(await readTwice()).toEqual(['third', 'third', 2]);
});

test('lines end in the way of Windows, whichever way they ended before', () => {
  expect(windowsLines('one\ntwo\r\n\nthree')).toBe('one\r\ntwo\r\n\r\nthree');
});
