import { PASTE_MARKER } from '#main/output/clipboardSnapshot.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';

/** Leaves the clipboard to the user as it was: no snippet and no probe of ours stays on it. */
export const returnClipboard = async (
  clipboard: ClipboardPort,
  flushPendingClipboardRestore: () => Promise<void>,
): Promise<void> => {
  await flushPendingClipboardRestore();
  if ((await clipboard.readText()).includes(PASTE_MARKER)) await clipboard.write({});
};
