/** What is particular about the clipboard on Windows. */
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('windowsClipboard');

/** Copied text ends its lines like this there; older applications join those that end otherwise. */
export const windowsLines = (text: string): string => text.replace(/\r?\n/g, '\r\n');

/**
 * One program at a time can have the clipboard open: who reads it over and over keeps the application in front from
 * copying. So it is read only once for each change; `changes` answers null where nobody knows.
 */
export const readOnceChanged = (
  read: () => Promise<string>,
  changes: () => number | null,
): (() => Promise<string>) => {
  let last: { text: string; at: number } | null = null;
  return async () => {
    const at = changes();
    if (at !== null && last?.at === at) return last.text;
    const text = await read();
    // Without a text somebody may be about to write one.
    last = at !== null && text ? { text, at } : null;
    return text;
  };
};

/** Counts what happens to the clipboard, without opening it. */
export const windowsClipboardChanges = (): (() => number | null) => {
  let count: (() => number) | null | undefined;
  return () => {
    if (count === undefined) {
      try {
        count = foreignFunctions()
          .load('user32.dll')
          .func('uint32_t __stdcall GetClipboardSequenceNumber()') as () => number;
      } catch (error) {
        count = null;
        log.info('the clipboard is read again and again:', error);
      }
    }
    return count?.() || null;
  };
};
