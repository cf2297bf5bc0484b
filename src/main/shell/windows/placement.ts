/** Where a window goes, in the units of the screen. */
import type { Display, Point, Rectangle } from 'electron';

export interface Size {
  width: number;
  height: number;
}

/** A share of the display's width and height. */
export const shareOf =
  (share: number) =>
  ({ bounds }: Display): Size => ({
    width: Math.round(bounds.width * share),
    height: Math.round(bounds.height * share),
  });

const between = (at: number, start: number, room: number, length: number) =>
  // For what is longer than its room the end wins.
  Math.min(Math.max(at, start), start + room - length);

/** In the middle of what the desktop's own bars leave free, and never beyond it. */
export const centreOn = (display: Display, { width, height }: Size): Rectangle => {
  const area = display.workArea ?? display.bounds;
  return {
    x: between(area.x + Math.floor((area.width - width) / 2), area.x, area.width, width),
    y: between(area.y + Math.floor((area.height - height) / 2), area.y, area.height, height),
    width,
    height,
  };
};

export const middleOf = ({ x, y, width, height }: Rectangle): Point => ({
  x: Math.round(x + width / 2),
  y: Math.round(y + height / 2),
});

/** Whole on the display nearest to its middle when that is on none: its own one was unplugged. Else it stays. */
export const withinReach = (window: Rectangle, nearest: Display): Rectangle => {
  const { bounds, workArea } = nearest;
  const { x, y } = middleOf(window);
  const isThere =
    x >= bounds.x && x < bounds.x + bounds.width && y >= bounds.y && y < bounds.y + bounds.height;
  if (isThere) return window;
  return centreOn(nearest, {
    width: Math.min(window.width, workArea.width),
    height: Math.min(window.height, workArea.height),
  });
};
