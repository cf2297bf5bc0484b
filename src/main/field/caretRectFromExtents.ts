import type { ScreenRect } from '#main/ports/foregroundWindow.ts';

const MARGIN = 8;
const TALLEST = 200;
export const USUAL_HEIGHT = 24;
const FARTHEST = 32768;

export const isWithin = (point: { x: number; y: number }, box: ScreenRect): boolean =>
  point.x >= box.x - MARGIN &&
  point.x <= box.x + box.width + MARGIN &&
  point.y >= box.y - MARGIN &&
  point.y <= box.y + box.height + MARGIN;

const isPlausible = ({ x, y, height }: ScreenRect) =>
  height > 0 && height <= TALLEST && Math.abs(x) < FARTHEST && Math.abs(y) < FARTHEST;

interface Extents {
  /** Where the character at the caret stands, and the one before it. */
  at: ScreenRect | null;
  before: ScreenRect | null;
  element: ScreenRect | null;
}

/** Where the caret stands, from what the application says about the characters around it. */
export const caretRectFromExtents = ({ at, before, element }: Extents): ScreenRect | null => {
  const hasBox = element !== null && element.width > 0 && element.height > 0;
  const candidates = [
    at && { ...at, width: Math.max(1, at.width) },
    before && { ...before, x: before.x + Math.max(0, before.width), width: 1 },
  ];
  for (const rect of candidates) {
    if (rect && isPlausible(rect) && (!hasBox || isWithin(rect, element))) return rect;
  }
  const start = element && { ...element, width: 1, height: Math.min(element.height, USUAL_HEIGHT) };
  return start && isPlausible(start) ? start : null;
};
