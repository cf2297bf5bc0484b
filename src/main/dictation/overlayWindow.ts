import type { ProgramWindow, ProgramWindows, Rectangle } from '#main/ports/programWindows.ts';
import { waitUntil } from '#shared/waitUntil.ts';

const SIZE = { width: 250, height: 90 };
const ABOVE_EDGE = 14;
const POLL_MS = 20;

/** At the bottom of the main display, where it covers little. */
const bottomCentre = (area: Rectangle): Rectangle => ({
  ...SIZE,
  x: Math.round(area.x + (area.width - SIZE.width) / 2),
  y: Math.round(area.y + area.height - SIZE.height - ABOVE_EDGE),
});

export type OverlayWindow = ReturnType<typeof createOverlayWindow>;

/** The dictation window. It never takes the keyboard from the application that the text is for. */
export const createOverlayWindow = (windows: ProgramWindows) => {
  const place = () => bottomCentre(windows.displays.primary().workArea);
  const window = () => windows.live('WhisperOverlayWindow');
  /** The window whose page has given a sign of life: what is sent before that is lost. */
  let listening: ProgramWindow | undefined;
  const isReady = () => listening !== undefined && listening === window();
  return {
    exists: () => window() !== undefined,
    isReady,
    noteSignOfLife() {
      listening = window();
    },
    isVisible: () => window()?.isVisible() ?? false,
    /** Makes it anew when it is missing; false when its page does not come in time. */
    async open(withinMs: number): Promise<boolean> {
      await windows.open('WhisperOverlayWindow');
      return waitUntil(isReady, POLL_MS, withinMs);
    },
    show: () => void windows.reveal('WhisperOverlayWindow', { bounds: place(), focus: false }),
    hide: () => windows.hide('WhisperOverlayWindow'),
    placeAgain: () => window()?.setBounds(place()),
  };
};
