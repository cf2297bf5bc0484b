import type { Output } from '#main/output/output.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import type { ForegroundWindow } from '#main/ports/foregroundWindow.ts';
import type { KeySender } from '#main/ports/keySender.ts';
import type { WindowKind } from '#shared/windows.ts';
import { createFocusHandBack } from './focusHandBack.ts';
import type { MacHandBack } from './macHandBack.ts';
import { createPasteDoor, type PasteDoor, type PasteDoorNeeds } from './pasteDoor.ts';
import { createPasteTargets, type OwnWindows } from './pasteTargets.ts';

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
  /** The program's window of that kind, while there is one. */
  liveWindow(kind: WindowKind): { getNativeWindowHandle(): Buffer } | undefined;
  ourWindowHasRealFocus(): boolean;
  report(event: string, props: Record<string, unknown>): void;
  typing?: PasteDoorNeeds['typing'];
  mac?: MacHandBack;
}

export interface OpenPasteDoor extends PasteDoor {
  /** For whoever holds the keys: whether our next window has the keyboard by now, or none comes. */
  nextWindow(mayCome?: () => boolean): () => boolean;
}

export const openPasteDoor = (system: PasteSystem): OpenPasteDoor => {
  const { platform, isWayland, foreground, liveWindow } = system;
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
  const door = createPasteDoor({ ...system, windows: foreground, targets, focus });
  const nextWindow = (mayCome = () => true) => {
    const before = foreground.captureForegroundWindow();
    const isThere = () =>
      foreground.foregroundIsOurProcess(own.x11Ids()) !== false &&
      foreground.foregroundIsExactWindow(before) !== true;
    return () => !mayCome() || isThere();
  };
  return {
    ...door,
    nextWindow,
    capturePasteTarget(options) {
      if (!isWayland && !options?.isOpen) system.output.holdKeysUntil(nextWindow());
      door.capturePasteTarget(options);
    },
  };
};
