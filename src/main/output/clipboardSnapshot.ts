import type { ClipboardContent, ClipboardPort } from '../ports/clipboard.ts';

/** The user's clipboard from before a paste. */
export type ClipboardSnapshot = ClipboardContent;

/** Begins the probe texts that capturing a selection puts on the clipboard; never the user's own text. */
export const PASTE_MARKER = '__ZQ_MARKER_';

export const emptyClipboardSnapshot = (): ClipboardSnapshot => ({ text: '', html: '', rtf: '', image: null });

export const readClipboardText = (clipboard: ClipboardPort): Promise<string> =>
  clipboard.readText().catch(() => '');

export const writeClipboardSnapshot = (
  clipboard: ClipboardPort,
  snapshot: ClipboardSnapshot,
): Promise<void> => clipboard.write(snapshot, 'asFound');
