/** The windows that a snippet may ask for: which one is meant, what goes into its fields, and the two searches. */
import type { Area } from '#main/area.ts';
import type { RequestHandlers, SendHandlers } from '#main/handlers.ts';
import { notify } from '#main/pages.ts';
import type { PasteDoor } from '#main/paste/pasteDoor.ts';
import type { ForegroundWindow } from '#main/ports/foregroundWindow.ts';
import type { Program } from '#main/program.ts';
import type { PickerWindowRequest } from '#shared/records.ts';
import { filledWindow } from './filledWindow.ts';
import { createFillInWindow } from './fillInWindow.ts';

interface Pastes {
  door: Pick<PasteDoor, 'capturePasteTarget'>;
  openQuickAccess(): Promise<void>;
}

export const joinOpeners = (
  program: Program,
  { foreground }: { foreground: Pick<ForegroundWindow, 'getForegroundWindowRect'> },
  { door, openQuickAccess }: Pastes,
) => {
  const { windows, reportError } = program;
  const { displays } = windows;

  const fillIn = createFillInWindow({
    program,
    door,
    typingPlace: async () => foreground.getForegroundWindowRect(),
  });
  const picker = filledWindow(windows, 'MultipleResourcesWindow', 'PickerWindowRequest');

  const openPicker = async (request: PickerWindowRequest): Promise<void> => {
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

  const hideQuickAccess = () => windows.hide('QuickAccessWindow');
  const hidePreview = () => windows.hide('PreviewResourcesWindow');

  const requests = {
    openReplacementWindow: (request, { window }) => fillIn.open(request, window),
    dismissReplacementWindow: fillIn.dismiss,
    closeReplacementWindow: fillIn.dismiss,
    openMultipleResourcesWindow: openPicker,
    selectPickerResource() {
      // Its paste, or the form for its fields, follows at once.
    },
    closeQuickAccessHeader: () => notify('MainWindow', 'quickAccessVisibility', { opened: false }),
    pinQuickAccessWindow: ({ pinned }) => windows.keepOpen('QuickAccessWindow', pinned),
  } satisfies Partial<RequestHandlers>;

  const sends = {
    confirmReplacementRendered: fillIn.drawn,
    confirmPickerRendered: picker.drawn,
    hidePickerWindow: () => windows.hide('MultipleResourcesWindow'),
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
    openReplacement: fillIn.open,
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
  } satisfies Area & Record<string, unknown>;
};
