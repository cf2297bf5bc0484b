import { logger } from '../log.ts';
import type { KeyName } from '../ports/keys.ts';
import { PASTE_CHORD_KEYS, selectPasteChord } from './pasteChord.ts';
import type { PrimaryMirror } from './primaryMirror.ts';

const log = logger('paste');

export interface PasteChordDeps {
  platform: NodeJS.Platform;
  getForegroundProcessName(): string | null;
  getForegroundLinuxClass(): string | null;
  isForegroundTerminal(): boolean;
  primaryMirror: Pick<PrimaryMirror, 'mirrorClipboardToPrimaryForForeground'>;
  /** Windows: the window in front runs with more rights than we do, so it will not get our keys. */
  isForegroundAboveUs?(): boolean | null;
}

export interface PasteChords {
  /**
   * The keys that paste in the application in front. `terminal` says that it is one, or that the snippet wants a
   * terminal's chord; `primary: false` leaves the PRIMARY selection alone.
   */
  foregroundPasteKeys(terminal?: boolean, options?: { primary?: boolean }): Promise<readonly KeyName[]>;
  setOnElevatedPasteTarget(callback: (() => void) | null): void;
}

export const createPasteChords = ({
  platform,
  getForegroundProcessName,
  getForegroundLinuxClass,
  isForegroundTerminal,
  primaryMirror,
  isForegroundAboveUs = () => null,
}: PasteChordDeps): PasteChords => {
  let onElevatedPasteTarget: (() => void) | null = null;

  const foregroundName = () => {
    if (platform === 'win32') return getForegroundProcessName();
    return platform === 'linux' ? getForegroundLinuxClass() : null;
  };

  const reportElevatedTarget = () => {
    if (platform !== 'win32' || !onElevatedPasteTarget) return;
    try {
      if (!isForegroundAboveUs()) return;
      log.info('target=above-us (Windows drops the chord; the Administrator window is asked)');
      onElevatedPasteTarget();
    } catch {
      // The paste goes on regardless.
    }
  };

  return {
    async foregroundPasteKeys(hint = false, { primary = true } = {}) {
      const name = foregroundName();
      const terminal = hint || isForegroundTerminal();
      const chord = selectPasteChord(platform, name, terminal);
      const mirrored =
        platform === 'linux' &&
        chord === 'shift-insert' &&
        primary &&
        (await primaryMirror.mirrorClipboardToPrimaryForForeground());
      log.info(`chord=${chord} fg=${name || 'unknown'} terminal=${terminal} typeHint=${hint}`);
      if (mirrored) log.info('primary=mirrored');
      reportElevatedTarget();
      return PASTE_CHORD_KEYS[chord];
    },
    setOnElevatedPasteTarget(callback) {
      onElevatedPasteTarget = callback;
    },
  };
};
