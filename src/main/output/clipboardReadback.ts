import { waitUntil } from '#shared/waitUntil.ts';
import type { ClipboardPort } from '../ports/clipboard.ts';

const EVERY_MS = 25;
const LIMIT_MS = 275;

const withoutCr = (text: string) => text.replaceAll('\r\n', '\n');

/** Waits until the clipboard shows the text, for a moment at most. */
export const waitClipboardReadback = async (clipboard: ClipboardPort, text: string): Promise<void> => {
  const expected = withoutCr(text);
  const isThere = async () => {
    const seen = await clipboard.readText().catch(() => null);
    return seen === null || withoutCr(seen) === expected;
  };
  await waitUntil(isThere, EVERY_MS, LIMIT_MS);
};
