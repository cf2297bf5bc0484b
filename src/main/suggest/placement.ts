/** Where the popup goes. All places are in the units of the program's windows. */
import type { ScreenRect } from '#main/ports/foregroundWindow.ts';
import { POPUP_WIDTH, SHADOW_BLEED } from '#shared/suggest/popupSize.ts';

const CARET_GAP = 2;
const WINDOW_GAP = 16;
const LINUX_MARGIN = 12;

export interface Point {
  x: number;
  y: number;
}

export interface Caret extends Point {
  height: number;
}

/** For what is longer than its room the start wins. */
const between = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** The card, without its transparent margin, stays on the display. */
const sideways = (x: number, area: ScreenRect) =>
  between(x, area.x - SHADOW_BLEED, area.x + area.width - POPUP_WIDTH + SHADOW_BLEED);

/** Above the line that is being typed, else below it. */
export const placeAtCaret = (caret: Caret, area: ScreenRect, height: number): Point => {
  const above = caret.y - CARET_GAP - height + SHADOW_BLEED;
  const below = caret.y + caret.height + CARET_GAP - SHADOW_BLEED;
  return {
    x: Math.round(sideways(caret.x - SHADOW_BLEED, area)),
    y: Math.round(above + SHADOW_BLEED < area.y ? below : above),
  };
};

/** At the bottom of the window in which somebody types. */
export const placeInWindow = (window: ScreenRect, area: ScreenRect, height: number): Point => ({
  x: sideways(Math.round(window.x + window.width / 2) - POPUP_WIDTH / 2, area),
  y: between(
    Math.round(window.y + window.height) - height - WINDOW_GAP,
    area.y,
    area.y + area.height - height,
  ),
});

export const placeOnDisplay = (area: ScreenRect, height: number, onLinux: boolean): Point => ({
  x: onLinux
    ? area.x + area.width - POPUP_WIDTH + SHADOW_BLEED - LINUX_MARGIN
    : Math.round(area.x + (area.width - POPUP_WIDTH) / 2),
  y: area.y + area.height - height - WINDOW_GAP,
});
