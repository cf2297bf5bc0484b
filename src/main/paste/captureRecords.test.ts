import { describe, expect, it } from 'vitest';
import { emptyClipboardSnapshot } from '#main/output/clipboardSnapshot.ts';
import { fakeClipboard } from '#main/ports/clipboard.fake.ts';
import { captureRecords } from './captureRecords.ts';

const plain = { ...emptyClipboardSnapshot(), text: 'plain' };
const rich = (text: string) => ({ ...emptyClipboardSnapshot(), text, html: `<b>${text}</b>` });

describe('captureRecords', () => {
  it('keeps the newest rich clipboard and the last eight records', () => {
    const captures = captureRecords(fakeClipboard());
    const first = captures.newCaptureRecord(true, rich('a'), true);
    captures.newCaptureRecord(true, plain);
    expect(captures.capturedClipboardFor(first, undefined)).toEqual(rich('a'));
    const third = captures.newCaptureRecord(false, rich('b'));
    expect(captures.capturedClipboardFor(first, undefined)).toBeNull();
    expect(captures.captureRecord(first)).toMatchObject({ exact: true, held: true });
    for (let more = 0; more < 6; more += 1) captures.newCaptureRecord(true, plain);
    expect(captures.captureRecord(first)).toBeUndefined();
    expect(captures.capturedClipboardFor(third, 'b')).toEqual(rich('b'));
    expect(captures.capturedClipboardFor(third, 'something newer')).toBeNull();
  });

  it('puts back the whole clipboard, or else the text that the page still has', async () => {
    const clipboard = fakeClipboard();
    const captures = captureRecords(clipboard);
    const captureSeq = captures.newCaptureRecord(true, rich('a'));
    await captures.restoreCapturedClipboardFor({ captureSeq, oldClipboard: 'a' });
    expect(clipboard.content).toEqual(rich('a'));
    await captures.restoreCapturedClipboardFor({ captureSeq, oldClipboard: 'other' });
    expect(clipboard.content).toMatchObject({ text: 'other', html: '' });
    await captures.restoreCapturedClipboardFor({ captureSeq: 99, oldClipboard: '__ZQ_MARKER_1' });
    expect(clipboard.content.text).toBe('');
  });

  it('takes the clipboard along only while it holds the text', async () => {
    const captures = captureRecords(fakeClipboard({ text: 'a', html: '<i>a</i>' }));
    expect(await captures.snapshotIfClipboardIs('a')).toMatchObject({ html: '<i>a</i>' });
    expect(await captures.snapshotIfClipboardIs('b')).toBeUndefined();
  });
});
