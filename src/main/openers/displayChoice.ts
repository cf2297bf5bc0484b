import type { ScreenRect } from '#main/ports/foregroundWindow.ts';
import type { Display, ProgramWindows } from '#main/ports/programWindows.ts';
import type { ReplacementWindowRequest } from '#shared/records.ts';
import type { WindowKind } from '#shared/windows.ts';

/** Where the user types: the caret, else the window in front. In physical pixels. */
export type TypingPlace = () => Promise<ScreenRect | null>;

interface Surroundings {
  windows: Pick<ProgramWindows, 'live' | 'displays'>;
  typingPlace: TypingPlace;
}

/** The window that asks for the form. It may be hidden already, but still knows where it stood. */
const openerOf = (request: ReplacementWindowRequest, sender?: WindowKind): WindowKind | undefined => {
  if (request.fromMultipleResourcesWindow) return 'MultipleResourcesWindow';
  if (request.previewWindowAccess) return 'PreviewResourcesWindow';
  if (request.quickAccess) return 'QuickAccessWindow';
  return request.fromInlineTyping ? undefined : sender;
};

/** Where the user works: by the window that led to the form, else by the caret, else by the mouse. */
export const displayForForm = async (
  request: ReplacementWindowRequest,
  sender: WindowKind | undefined,
  { windows, typingPlace }: Surroundings,
): Promise<Display> => {
  const { displays, live } = windows;
  const opener = openerOf(request, sender);
  const opened = opener && live(opener)?.getBounds();
  // The picker stands where the user works; the mouse may have gone elsewhere since.
  if (opened && opener === 'MultipleResourcesWindow') return displays.matching(opened);
  const preferred = displays.byId(request.preferredDisplayId);
  if (preferred) return preferred;
  if (opened) return displays.matching(opened);
  const place = await typingPlace();
  return place ? displays.at(place) : displays.underCursor();
};
