/** The windows that a snippet may ask for: which one is meant, what goes into its fields, and the two searches. */
import type { Area } from '#main/area.ts';
import type { FocusedField } from '#main/field/systemFocusedField.ts';
import type { RequestHandlers, SendHandlers } from '#main/handlers.ts';
import { notify } from '#main/pages.ts';
import type { PasteDoor } from '#main/paste/pasteDoor.ts';
import type { ForegroundWindow } from '#main/ports/foregroundWindow.ts';
import type { Program } from '#main/program.ts';
import { pause } from '#shared/pause.ts';
import type { PickerWindowRequest } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';
import { filledWindow } from './filledWindow.ts';
import { createFillInWindow } from './fillInWindow.ts';

/** Some applications take long to say where their caret is, and the user waits for the form. */
const CARET_WITHIN_MS = 100;
const LOOK_EVERY_MS = 300;

const WINDOWS = { picker: 'MultipleResourcesWindow', replacement: 'ReplacementsWindow' } as const;

interface Typing extends Pick<FocusedField, 'readCaret'> {
  foreground: Pick<ForegroundWindow, 'getForegroundWindowRect'>;
}

interface Pastes {
  door: Pick<PasteDoor, 'capturePasteTarget' | 'paste'>;
  openQuickAccess(): Promise<void>;
}

export const joinOpeners = (
  program: Program,
  { foreground, readCaret }: Typing,
  { door, openQuickAccess }: Pastes,
) => {
  const { windows, cache, reportError } = program;
  const { displays } = windows;
  const timers = timerBag();

  const typingPlace = async () => {
    const asked = Promise.resolve(readCaret()).catch(() => null);
    const caret = await Promise.race([asked, pause(CARET_WITHIN_MS)]);
    return caret && caret !== 'refused' ? caret : foreground.getForegroundWindowRect();
  };

  const fillIn = createFillInWindow({
    program,
    door,
    typingPlace,
  });
  const picker = filledWindow(windows, 'MultipleResourcesWindow', 'PickerWindowRequest');

  let isChosen = false;
  /** What a suggestion has deleted for the snippet that is now being chosen or filled in. */
  let typedWord = '';
  const cancel = (origin: 'picker' | 'replacement', hideWindow: () => void) => {
    const text = typedWord;
    typedWord = '';
    const isOpen = windows.live(WINDOWS[origin])?.isVisible();
    if (text && isOpen) void door.paste({ origin, pieces: [{ text }], hideWindow, whenBusy: 'wait' });
    else hideWindow();
  };

  const openReplacement: typeof fillIn.open = (request, sender) => {
    if (!request.fromMultipleResourcesWindow) typedWord = request.typedWord ?? '';
    const { resource } = request;
    // Whoever has just looked up its text may not know the snippet's name.
    const name = resource.name ?? cache.getResource(Number(resource.id))?.name;
    return fillIn.open({ ...request, resource: { ...resource, ...(name && { name }) } }, sender);
  };

  const openPicker = async (request: PickerWindowRequest): Promise<void> => {
    typedWord = request.typedWord ?? '';
    isChosen = false;
    if (!windows.live('MultipleResourcesWindow')?.isFocused()) door.capturePasteTarget({ origin: 'picker' });
    if (!(await windows.open('MultipleResourcesWindow'))) {
      const message =
        'Multiple Resources window could not be created on demand. Restart Tandrivel Raradi to fix.';
      reportError({ from: 'openMultipleResourcesWindow.recreate', error: new Error(message) });
      return;
    }
    await picker.open(displays.byId(request.preferredDisplayId) ?? displays.underCursor(), request);
  };

  const openPreview = async (): Promise<void> => {
    if (!windows.live('PreviewResourcesWindow')?.isFocused()) door.capturePasteTarget({ origin: 'preview' });
    await windows.reveal('PreviewResourcesWindow', { notice: 'previewWindowReset' });
  };

  /** A pinned window stays while the user goes on elsewhere: its next snippet belongs where they are by then. */
  const followUser = () => {
    const window = windows.live('QuickAccessWindow');
    if (!window?.isVisible() || program.ourWindowHasRealFocus()) return;
    door.capturePasteTarget({ origin: 'quick_access', isOpen: true });
  };

  const hideQuickAccess = () => windows.hide('QuickAccessWindow');
  const hidePicker = () => windows.hide('MultipleResourcesWindow');
  const hidePreview = () => windows.hide('PreviewResourcesWindow');

  const requests = {
    openReplacementWindow: (request, { window }) => openReplacement(request, window),
    dismissReplacementWindow: () => cancel('replacement', fillIn.dismiss),
    closeReplacementWindow: fillIn.dismiss,
    openMultipleResourcesWindow: openPicker,
    /** A snippet was chosen: its paste, or the form for its fields, follows at once. */
    selectPickerResource() {
      isChosen = true;
    },
    closeQuickAccessHeader: () => notify('MainWindow', 'quickAccessVisibility', { opened: false }),
    pinQuickAccessWindow({ pinned }) {
      windows.keepOpen('QuickAccessWindow', pinned);
      if (pinned) timers.every('pinned', LOOK_EVERY_MS, followUser);
      else timers.stop('pinned');
    },
  } satisfies Partial<RequestHandlers>;

  const sends = {
    confirmReplacementRendered: fillIn.drawn,
    confirmPickerRendered: picker.drawn,
    hidePickerWindow: () => (isChosen ? hidePicker() : cancel('picker', hidePicker)),
    toggleResourcePreview: ({ state }) => void (state ? openPreview() : hidePreview()),
    toggleQuickAccessWindow: ({ state }) => void (state ? openQuickAccess() : hideQuickAccess()),
    forceHideQuickAccessWindow: hideQuickAccess,
    hideQuickAccessWindow: hideQuickAccess,
    forceHidePreviewWindow: hidePreview,
  } satisfies Partial<SendHandlers>;

  return {
    requests,
    sends,
    openPicker,
    openReplacement,
    switched({ state }) {
      if (state) return;
      for (const kind of [
        'QuickAccessWindow',
        'ReplacementsWindow',
        'PreviewResourcesWindow',
        'MultipleResourcesWindow',
      ] as const)
        windows.hide(kind);
    },
    stop: timers.stopAll,
  } satisfies Area & Record<string, unknown>;
};
