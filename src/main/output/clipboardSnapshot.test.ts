import { expect, test } from 'vitest';
import { fakeClipboard } from '../ports/clipboard.fake.ts';
import {
  emptyClipboardSnapshot,
  normaliseOldClipboard,
  readClipboardSnapshot,
  writeClipboardSnapshot,
} from './clipboardSnapshot.ts';

const picture = { type: 'image/png', data: new Blob(['png']) };

test('everything on the clipboard comes back in one write', async () => {
  const content = { text: 'a', html: '<b>a</b>', rtf: '{\\rtf1 a}', image: picture };
  const clipboard = fakeClipboard(content);
  const snapshot = await readClipboardSnapshot(clipboard);
  await clipboard.write({ text: 'snippet' });
  await writeClipboardSnapshot(clipboard, snapshot);
  expect(clipboard.content).toEqual(content);
  expect(clipboard.writes).toHaveLength(2);
});

test('a probe text is never taken for the user’s, nor what stands beside it', async () => {
  const probe = '__ZQ_MARKER_123_x__';
  const clipboard = fakeClipboard({ text: probe, html: '<b>a</b>' });
  expect(await readClipboardSnapshot(clipboard)).toEqual(emptyClipboardSnapshot());
  expect(normaliseOldClipboard(probe)).toEqual(emptyClipboardSnapshot());
  expect(normaliseOldClipboard({ text: probe, html: '<b>a</b>', rtf: '', image: null })).toEqual(
    emptyClipboardSnapshot(),
  );
});

test('what a caller saved becomes a snapshot, or nothing', () => {
  expect(normaliseOldClipboard('hello')).toEqual({ ...emptyClipboardSnapshot(), text: 'hello' });
  expect(normaliseOldClipboard({ text: 'a', image: picture })).toEqual({ text: 'a', image: picture });
  expect([7, null, { text: 'a' }].map(normaliseOldClipboard)).toEqual([null, null, null]);
});

test('a clipboard that cannot be read counts as empty', async () => {
  const clipboard = fakeClipboard({ text: 'a' });
  clipboard.failReads = true;
  expect(await readClipboardSnapshot(clipboard)).toEqual(emptyClipboardSnapshot());
});
