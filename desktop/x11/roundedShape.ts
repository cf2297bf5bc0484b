import type { Card } from '../page/watchCard.ts';

export type Strip = [x: number, y: number, width: number, height: number];

/** A rectangle with round corners as the strips that X11 shapes are made of. */
export const roundedShape = ({ x, y, width, height, radius }: Card): Strip[] => {
  const r = Math.min(Math.round(radius), Math.floor(height / 2), Math.floor(width / 2));
  const strips: Strip[] = [[x, y + r, width, height - 2 * r]];
  for (let line = 0; line < r; line += 1) {
    const inset = Math.round(r - Math.sqrt(r * r - (r - line - 0.5) ** 2));
    strips.push([x + inset, y + line, width - 2 * inset, 1]);
    strips.push([x + inset, y + height - line - 1, width - 2 * inset, 1]);
  }
  return strips;
};
