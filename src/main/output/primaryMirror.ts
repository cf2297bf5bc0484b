import { timerBag } from '#shared/timerBag.ts';
import { logger } from '../log.ts';
import type { ClipboardPort } from '../ports/clipboard.ts';

const log = logger('primary');

/** After the last mirror: time for a slow terminal to ask for the text. */
export const PRIMARY_RESTORE_MS = 1500;

export interface PrimaryMirrorDeps {
  clipboard: ClipboardPort;
  isForegroundTerminal(): boolean;
  /** The X11 class of the window in front; empty or null when it cannot be told. */
  getForegroundLinuxClass(): string | null;
  /** For a password, which lies in both selections. */
  isToBeCleared?(text: string): boolean;
}

/**
 * Lends the clipboard's text to the PRIMARY selection, from which many X11 terminals serve Shift+Insert, and gives
 * the user's own selection back afterwards. Does nothing where there is no PRIMARY selection.
 */
export interface PrimaryMirror {
  shouldMirrorPrimaryForForeground(): boolean;
  mirrorClipboardToPrimary(): Promise<boolean>;
  mirrorClipboardToPrimaryForForeground(): Promise<boolean>;
  /** For a paste that another process performs and confirms. */
  holdPrimaryRestoreUntil<T>(paste: Promise<T>): Promise<T>;
  restorePrimarySelection(): Promise<void>;
}

export const createPrimaryMirror = ({
  clipboard,
  isForegroundTerminal,
  getForegroundLinuxClass,
  isToBeCleared = () => false,
}: PrimaryMirrorDeps): PrimaryMirror => {
  const { primary } = clipboard;
  const timers = timerBag();
  let savedText: string | null = null;
  let mirroredText: string | null = null;

  /** A mirror that starts meanwhile would take our own text for the user's. */
  let restoring: Promise<void> = Promise.resolve();

  const giveBack = async () => {
    const [saved, mirrored] = [savedText, mirroredText];
    savedText = null;
    mirroredText = null;
    if (!primary || saved === null || mirrored === null) return;
    try {
      // The user has selected something since: that stays.
      if ((await primary.readText()) !== mirrored) return;
      if (saved && !isToBeCleared(saved)) await primary.writeText(saved);
      else primary.clear();
    } catch (error) {
      log.warn('restore failed:', error);
    }
  };
  const restore = () => {
    timers.stop('restore');
    restoring = restoring.then(giveBack);
    return restoring;
  };
  const restoreLater = () => timers.after('restore', PRIMARY_RESTORE_MS, () => void restore());

  const mirrorClipboardToPrimary = async () => {
    if (!primary) return false;
    await restoring;
    try {
      const text = await clipboard.readText();
      const selected = await primary.readText();
      // Otherwise it is still our own text, from a mirror a moment ago.
      if (selected !== mirroredText) savedText = selected;
      await primary.writeText(text, 'inPassing');
      mirroredText = text;
      restoreLater();
      return true;
    } catch (error) {
      log.warn('mirror failed:', error);
      return false;
    }
  };

  const shouldMirrorPrimaryForForeground = () => {
    if (!primary) return false;
    try {
      return !getForegroundLinuxClass() || isForegroundTerminal();
    } catch {
      return true;
    }
  };

  return {
    shouldMirrorPrimaryForForeground,
    mirrorClipboardToPrimary,
    mirrorClipboardToPrimaryForForeground: async () =>
      shouldMirrorPrimaryForForeground() && mirrorClipboardToPrimary(),
    async holdPrimaryRestoreUntil(paste) {
      timers.stop('restore');
      try {
        return await paste;
      } finally {
        if (mirroredText !== null && !timers.has('restore')) restoreLater();
      }
    },
    restorePrimarySelection: restore,
  };
};
