import type { Point, Rectangle } from '#main/ports/programWindows.ts';

const MIN = { width: 680, height: 600 };
const SHARE = { width: 0.55, height: 0.68 };
const MOST_HEIGHT = 0.8;
const GAP = 20;
const PADDING = 10;

/** Below the mouse cursor, or above it where there is no room, and always on its screen. */
export const atCursor = (cursor: Point, area: Rectangle): Rectangle => {
  const width = Math.max(MIN.width, Math.round(SHARE.width * area.width));
  const height = Math.min(
    Math.max(MIN.height, Math.round(SHARE.height * area.height)),
    Math.round(MOST_HEIGHT * area.height),
  );
  const below = cursor.y + GAP;
  let y = below + height > area.y + area.height ? cursor.y - height - GAP : below;
  if (y < area.y) y = area.y + PADDING;
  let x = Math.round(cursor.x - width / 2);
  if (x + width > area.x + area.width) x = area.x + area.width - width - PADDING;
  if (x < area.x) x = area.x + PADDING;
  return { x, y, width, height };
};
