/** Snippets by hotkey and from the program's windows, and the door through which every such text goes. */
import type { Area } from '#main/area.ts';
import { isWaylandSession } from '#main/displayServer.ts';
import type { Expansion } from '#main/expansion.ts';
import { loadGlobalHookLibrary } from '#main/ports/globalHook.ts';
import { hookKeyPresses } from '#main/ports/hookKeyPresses.ts';
import { showSystemNotification } from '#main/ports/notifications.ts';
import { x11TypedKeys } from '#main/ports/x11/x11TypedKeys.ts';
import type { Program } from '#main/program.ts';
import type { PasteOrigin } from '#shared/records.ts';
import { hideMacApp, macFocusAddons } from '../ports/mac/macFocusAddon.ts';
import { capturedWords } from './capturedWords.ts';
import { clipboardRequests } from './clipboardRequests.ts';
import { createMacHandBack } from './macHandBack.ts';
import { openPasteDoor } from './openPasteDoor.ts';
import { resolvedPasteSends, WINDOW_OF } from './resolvedPaste.ts';
import { createSnippetHotkeys } from './snippetHotkeys.ts';
import { captureTrigger } from './triggerCapture.ts';
import { type TypedOnWatch, typedOnByCount, typedOnUnknown, typedOnX11 } from './typedOn.ts';

/** Windows: what is known of applications that run with more rights than the program. */
interface ElevatedWindows {
  isForegroundAboveUs(): boolean | null;
  noteElevatedTarget(): void;
}
const unknownRights: ElevatedWindows = { isForegroundAboveUs: () => null, noteElevatedTarget() {} };

export const joinPaste = (
  program: Program,
  expansion: Expansion,
  elevated: ElevatedWindows = unknownRights,
) => {
  const { platform } = process;
  const { clipboard, windows } = program;
  const { output, matcher, foreground } = expansion;
  const words = capturedWords();

  const centreOf = (origin: PasteOrigin) => {
    const kind = WINDOW_OF[origin];
    const bounds = kind && windows.live(kind)?.getBounds();
    return bounds ? { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height / 2 } : null;
  };
  const macHandBack = () =>
    createMacHandBack({
      focusAddons: macFocusAddons(),
      hideApp: hideMacApp,
      cursor: windows.displays.cursor,
      centreOf,
    });

  const isWayland = platform === 'linux' && isWaylandSession();
  const onX11 = platform === 'linux' && !isWayland;
  const typedKeys = x11TypedKeys();
  const watch = (): TypedOnWatch => {
    if (platform === 'win32') return typedOnByCount(hookKeyPresses(loadGlobalHookLibrary, foreground));
    return onX11 ? typedOnX11(typedKeys, expansion) : typedOnUnknown;
  };
  const typing = watch();

  const door = openPasteDoor({
    ...program,
    ...expansion,
    platform,
    isWayland,
    words,
    ...(onX11 && { typing }),
    liveWindow: windows.live,
    ...(platform === 'darwin' && { mac: macHandBack() }),
  });

  const hotkeys = createSnippetHotkeys({
    ...expansion,
    ...elevated,
    platform,
    program,
    typing,
    capture: (request) =>
      captureTrigger({ ...expansion, platform, clipboard, wayland: output.waylandInject }, request),
    words,
    door,
  });

  const requests = {
    ...clipboardRequests(clipboard),
    async restoreCapturedClipboard({ captureSeq }: { captureSeq: number }) {
      words.take(captureSeq);
      await output.flushPendingClipboardRestore();
    },
  };
  const sends = resolvedPasteSends({
    program,
    output,
    door,
    words,
    demo: matcher.demo,
    showNotification: showSystemNotification,
  });
  const { switched, stop, openQuickAccess } = hotkeys;
  return { door, typedKeys, openQuickAccess, requests, sends, switched, stop } satisfies Area &
    Record<string, unknown>;
};
