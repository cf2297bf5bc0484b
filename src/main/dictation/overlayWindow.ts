import type { ProgramWindows, Rectangle } from '#main/ports/programWindows.ts';

const SIZE = { width: 250, height: 90 };
const ABOVE_EDGE = 14;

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
  return {
    exists: () => windows.live('WhisperOverlayWindow') !== undefined,
    isVisible: () => windows.live('WhisperOverlayWindow')?.isVisible() ?? false,
    open: () => windows.open('WhisperOverlayWindow'),
    show: () => void windows.reveal('WhisperOverlayWindow', { bounds: place(), focus: false }),
    hide: () => windows.hide('WhisperOverlayWindow'),
    placeAgain: () => windows.live('WhisperOverlayWindow')?.setBounds(place()),
  };
};
