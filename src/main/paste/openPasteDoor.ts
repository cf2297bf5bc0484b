import type { Output } from '#main/output/output.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { KeySender } from '#main/ports/keySender.ts';
import type { WindowKind } from '#shared/windows.ts';
import type { CapturedWords } from './capturedWords.ts';
import { createEarlyLetters } from './earlyLetters.ts';
import { createFocusHandBack } from './focusHandBack.ts';
import type { MacHandBack } from './macHandBack.ts';
import { createPasteDoor, type PasteDoor } from './pasteDoor.ts';
import { createPasteTargets, type OwnWindows } from './pasteTargets.ts';
import type { TypedOnWatch } from './typedOn.ts';

/** The windows that the user types in; the overlays never take the keyboard. */
const WITH_KEYBOARD: readonly WindowKind[] = [
  'MainWindow',
  'ReplacementsWindow',
  'MultipleResourcesWindow',
  'QuickAccessWindow',
  'PreviewResourcesWindow',
  'AICommandWindow',
];

export interface PasteSystem {
  platform: NodeJS.Platform;
  isWayland: boolean;
  clipboard: ClipboardPort;
  output: Output;
  keys: KeySender;
  foreground: ForegroundWindow;
  isForegroundTerminal(): boolean;
  arrowsLeaveCell?(): boolean;
  /** The program's window of that kind, while there is one. */
  liveWindow(kind: WindowKind): { getNativeWindowHandle(): Buffer } | undefined;
  ourWindowHasRealFocus(): boolean;
  report(event: string, props: Record<string, unknown>): void;
  words: CapturedWords;
  /** X11 only: elsewhere the program can't tell which keys were typed on. */
  typing?: TypedOnWatch;
  mac?: MacHandBack;
}

export interface OpenPasteDoor extends PasteDoor {
  /** For whoever holds the keys: whether our next window has the keyboard by now, or none comes. */
  nextWindow(mayCome?: () => boolean): () => boolean;
  /** A typed trigger is about to give way to a window of ours: what is typed there from now on is meant for the window. */
  noteTriggerGoes(typedIn: ForegroundWindowRef | null): void;
}

export const openPasteDoor = (system: PasteSystem): OpenPasteDoor => {
  const { platform, isWayland, foreground, liveWindow, output, words, typing, mac } = system;
  const own: OwnWindows = {
    x11Ids: () =>
      platform === 'linux'
        ? WITH_KEYBOARD.flatMap((kind) => {
            const handle = liveWindow(kind)?.getNativeWindowHandle();
            return handle && handle.length >= 4 ? [handle.readUInt32LE()] : [];
          })
        : [],
    mainHandle: () => liveWindow('MainWindow')?.getNativeWindowHandle() ?? null,
    hasFocus: system.ourWindowHasRealFocus,
  };
  const targets = createPasteTargets(foreground, own);
  const focus = createFocusHandBack({ ...system, windows: foreground, own, targets });
  const door = createPasteDoor({
    ...system,
    windows: foreground,
    targets,
    focus,
    typing: typing && {
      ...typing,
      since(target) {
        // From here on nobody tells what is typed behind the others.
        words.settle();
        return typing.since(target);
      },
    },
  });
  const nextWindow = (mayCome = () => true) => {
    const before = foreground.captureForegroundWindow();
    const isThere = () =>
      foreground.foregroundIsOurProcess(own.x11Ids()) !== false &&
      foreground.foregroundIsExactWindow(before) !== true;
    return () => !mayCome() || isThere();
  };
  const { noteTypedEarly } = door;
  const earlyLetters =
    typing && createEarlyLetters({ typing, foreground, words, nextWindow, noteTypedEarly });

  return {
    ...door,
    nextWindow,
    noteTriggerGoes: (typedIn) => earlyLetters?.afterTrigger(typedIn),
    capturePasteTarget({ origin = 'window', chained = false, isOpen = false, hotkey } = {}) {
      // Nothing tells what will be typed in our window from what is typed where the word stands.
      words.settle(({ target }) => target === null);
      words.found();
      const isAnswer = origin === 'ai_command';
      const giveEarly = chained || isOpen || isAnswer ? null : earlyLetters?.beforeWindow(origin, hotkey);
      if (!isWayland && !isOpen) output.holdKeysUntil(nextWindow());
      targets.note(origin, chained);
      if (isAnswer) mac?.noteSummoned();
      void giveEarly?.();
    },
  };
};
