import type { ClipboardContent, ClipboardImage, ClipboardPort } from '../ports/clipboard.ts';

/** The user's clipboard from before a paste. */
export type ClipboardSnapshot = ClipboardContent;

/** Begins the probe texts that capturing a selection puts on the clipboard; never the user's own text. */
export const PASTE_MARKER = '__ZQ_MARKER_';

export const emptyClipboardSnapshot = (): ClipboardSnapshot => ({ text: '', html: '', rtf: '', image: null });

export const readClipboardText = (clipboard: ClipboardPort): Promise<string> =>
  clipboard.readText().catch(() => '');

export const readClipboardSnapshot = async (clipboard: ClipboardPort): Promise<ClipboardSnapshot> => {
  const text = await readClipboardText(clipboard);
  if (text.includes(PASTE_MARKER)) return emptyClipboardSnapshot();
  return { text, ...(await clipboard.readRich()) };
};

export const readClipboardImage = async (clipboard: ClipboardPort): Promise<ClipboardImage | null> =>
  (await clipboard.readRich()).image;

export const writeClipboardSnapshot = (
  clipboard: ClipboardPort,
  snapshot: ClipboardSnapshot,
): Promise<void> => clipboard.write(snapshot, { asFound: true });

export const hasRichParts = ({ html, rtf, image }: Partial<ClipboardSnapshot>): boolean =>
  Boolean(image || html || rtf);

export const isClipboardSnapshot = (value: unknown): value is ClipboardSnapshot =>
  typeof value === 'object' &&
  value !== null &&
  'image' in value &&
  typeof (value as Partial<ClipboardSnapshot>).text === 'string';

/** What a caller saved, as a snapshot to write back; null when there is nothing to write back. */
export const normaliseOldClipboard = (saved: unknown): ClipboardSnapshot | null => {
  if (typeof saved === 'string') {
    return { ...emptyClipboardSnapshot(), text: saved.includes(PASTE_MARKER) ? '' : saved };
  }
  if (!isClipboardSnapshot(saved)) return null;
  return saved.text.includes(PASTE_MARKER) ? emptyClipboardSnapshot() : saved;
};
