import { describe, expect, it } from 'vitest';
import { fakeClipboard } from '#main/ports/clipboard.fake.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import { clipboardRequests } from './clipboardRequests.ts';

const requestsOn = (clipboard: ClipboardPort) => clipboardRequests(clipboard);

describe('clipboard requests of pages', () => {
  it.each([
    [
      { text: 'a', html: '<b>a</b>', rtf: '{a}' },
      { text: 'a', html: '<b>a</b>', rtf: '{a}' },
    ],
    [
      { text: '', html: '<b>a</b>' },
      { text: '', html: '', rtf: '' },
    ],
    [
      { text: 'x__ZQ_MARKER_1', html: '<b>a</b>' },
      { text: '', html: '', rtf: '' },
    ],
  ])('put %j back as %j', async (given, written) => {
    const clipboard = fakeClipboard();
    expect(await requestsOn(clipboard).restoreRichClipboard(given)).toEqual({ ok: true });
    expect(clipboard.writes).toEqual([written]);
  });

  it('cut long contents, and say why a write failed', async () => {
    const clipboard = fakeClipboard({ text: 'x'.repeat(70_000), html: '<i>' });
    const requests = requestsOn(clipboard);
    const read = await requests.readClipboardForPage();
    expect([read.text.length, read.html]).toEqual([60_000, '<i>']);
    clipboard.failReads = true;
    expect(await requests.readClipboardForPage()).toEqual({ text: '', html: '' });
    clipboard.failWrites = true;
    expect(await requests.writeClipboardText('a')).toEqual({ ok: false, error: 'the clipboard is busy' });
  });
});
