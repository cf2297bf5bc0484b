/** Each captured trigger has a number, by which its paste or its abort finds the user's clipboard again. */
import {
  type ClipboardSnapshot,
  hasRichParts,
  normaliseOldClipboard,
  readClipboardSnapshot,
  writeClipboardSnapshot,
} from '#main/output/clipboardSnapshot.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';

export interface CaptureRecord {
  /** Exactly the trigger was selected. */
  exact: boolean;
  /** The selection still stands. */
  held: boolean;
  /** Only with more than plain text in it; the text travels with the messages. */
  clipboard: ClipboardSnapshot | null;
}

const MAX_RECORDS = 8;

export const captureRecords = (clipboard: ClipboardPort) => {
  const records = new Map<unknown, CaptureRecord>();
  let lastNumber = 0;

  const capturedClipboardFor = (captureSeq: unknown, oldText: unknown): ClipboardSnapshot | null => {
    const snapshot = records.get(captureSeq)?.clipboard ?? null;
    return typeof oldText === 'string' && snapshot?.text !== oldText ? null : snapshot;
  };

  return {
    /** Answers the record's number. Only the newest snapshot is kept: images are large. */
    newCaptureRecord(exact: boolean, snapshot: ClipboardSnapshot, held = false): number {
      const kept = hasRichParts(snapshot) ? snapshot : null;
      if (kept) for (const record of records.values()) record.clipboard = null;
      lastNumber += 1;
      records.set(lastNumber, { exact, held, clipboard: kept });
      if (records.size > MAX_RECORDS) records.delete(records.keys().next().value);
      return lastNumber;
    },
    captureRecord: (captureSeq: number): CaptureRecord | undefined => records.get(captureSeq),
    capturedClipboardFor,
    releaseCapturedClipboard(captureSeq: unknown): void {
      const record = records.get(captureSeq);
      if (record) record.clipboard = null;
    },
    /** The clipboard with all its formats, if it still holds that text. */
    async snapshotIfClipboardIs(text: unknown): Promise<ClipboardSnapshot | undefined> {
      if (typeof text !== 'string') return undefined;
      const snapshot = await readClipboardSnapshot(clipboard).catch(() => undefined);
      return snapshot?.text === text ? snapshot : undefined;
    },
    async restoreCapturedClipboardFor(capture: {
      captureSeq?: number;
      oldClipboard?: unknown;
    }): Promise<void> {
      const { captureSeq, oldClipboard } = capture;
      const snapshot = capturedClipboardFor(captureSeq, oldClipboard);
      try {
        if (snapshot) {
          await writeClipboardSnapshot(clipboard, snapshot);
          return;
        }
      } catch {
        // The text alone may still go through.
      }
      const text = typeof oldClipboard === 'string' ? normaliseOldClipboard(oldClipboard) : null;
      if (text) await writeClipboardSnapshot(clipboard, text).catch(() => {});
    },
  };
};
