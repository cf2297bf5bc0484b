import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fakeClipboard } from '../ports/clipboard.fake.ts';
import { createPrimaryMirror, PRIMARY_RESTORE_MS } from './primaryMirror.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const mirrored = ({
  text = 'snippet',
  selected = 'selected before',
  terminal = true,
  windowClass = 'xterm',
} = {}) => {
  const clipboard = fakeClipboard({ text });
  clipboard.primaryText = selected;
  const mirror = createPrimaryMirror({
    clipboard,
    isForegroundTerminal: () => terminal,
    getForegroundLinuxClass: () => windowClass,
  });
  return { clipboard, mirror };
};

test('several mirrors in a row share one restore of the user’s selection', async () => {
  const { clipboard, mirror } = mirrored();
  expect(await mirror.mirrorClipboardToPrimary()).toBe(true);
  await vi.advanceTimersByTimeAsync(PRIMARY_RESTORE_MS - 1);
  await clipboard.write({ text: 'next snippet' });
  await mirror.mirrorClipboardToPrimary();
  await vi.advanceTimersByTimeAsync(PRIMARY_RESTORE_MS - 1);
  expect(clipboard.primaryText).toBe('next snippet');
  await vi.advanceTimersByTimeAsync(1);
  expect(clipboard.primaryText).toBe('selected before');
});

test('what the user selects meanwhile stays', async () => {
  const { clipboard, mirror } = mirrored();
  await mirror.mirrorClipboardToPrimary();
  clipboard.primaryText = 'selected since';
  await vi.advanceTimersByTimeAsync(PRIMARY_RESTORE_MS);
  expect(clipboard.primaryText).toBe('selected since');

  await mirror.mirrorClipboardToPrimary();
  clipboard.primaryText = 'selected between two';
  await mirror.mirrorClipboardToPrimary();
  await vi.advanceTimersByTimeAsync(PRIMARY_RESTORE_MS);
  expect(clipboard.primaryText).toBe('selected between two');
});

test('an empty selection is empty again', async () => {
  const { clipboard, mirror } = mirrored({ selected: '' });
  await mirror.mirrorClipboardToPrimary();
  await mirror.restorePrimarySelection();
  expect(clipboard.primaryText).toBe('');
});

test('a paste that another process performs holds the restore until it is done', async () => {
  const { clipboard, mirror } = mirrored();
  await mirror.mirrorClipboardToPrimary();
  let confirm = (_result: string) => {};
  const held = mirror.holdPrimaryRestoreUntil(
    new Promise<string>((resolve) => {
      confirm = resolve;
    }),
  );
  await vi.advanceTimersByTimeAsync(10 * PRIMARY_RESTORE_MS);
  expect(clipboard.primaryText).toBe('snippet');
  confirm('pasted');
  expect(await held).toBe('pasted');
  await vi.advanceTimersByTimeAsync(PRIMARY_RESTORE_MS);
  expect(clipboard.primaryText).toBe('selected before');
});

test('only terminals, and windows that cannot be told, get the mirror', async () => {
  const editor = mirrored({ terminal: false, windowClass: 'mousepad' });
  expect(await editor.mirror.mirrorClipboardToPrimaryForForeground()).toBe(false);
  expect(editor.clipboard.primaryText).toBe('selected before');
  const unknown = mirrored({ terminal: false, windowClass: '' });
  expect(await unknown.mirror.mirrorClipboardToPrimaryForForeground()).toBe(true);
});

test('without a PRIMARY selection nothing happens, and a failure is no obstacle', async () => {
  const none = createPrimaryMirror({
    clipboard: fakeClipboard({ text: 'a' }, { primary: false }),
    isForegroundTerminal: () => true,
    getForegroundLinuxClass: () => null,
  });
  expect(await none.mirrorClipboardToPrimaryForForeground()).toBe(false);
  const { clipboard, mirror } = mirrored();
  clipboard.failWrites = true;
  expect(await mirror.mirrorClipboardToPrimary()).toBe(false);
});
