import type { Display } from 'electron';
import { expect, it } from 'vitest';
import { centreOn, shareOf, withinReach } from './placement.ts';

const display = (x: number, y: number, width: number, height: number, bar = 0) =>
  ({ bounds: { x, y, width, height }, workArea: { x, y: y + bar, width, height: height - bar } }) as Display;

it.each([
  ['in the middle', display(0, 0, 1920, 1080), { x: 288, y: 162, width: 1344, height: 756 }],
  ['on a display to the left', display(-1920, 0, 1920, 1080), { x: -1632, y: 162, width: 1344, height: 756 }],
  ['below a panel', display(0, 0, 1920, 1080, 40), { x: 288, y: 182, width: 1344, height: 756 }],
])('a window of 70 per cent stands %s', (_where, place, bounds) => {
  expect(centreOn(place, shareOf(0.7)(place))).toEqual(bounds);
});

it('a window that is higher than its room keeps its lower end in sight', () => {
  expect(centreOn(display(0, 0, 800, 600, 100), { width: 400, height: 550 })).toMatchObject({
    x: 200,
    y: 50,
  });
});

it.each([
  ['stays half beyond the edge', { x: 1500, y: 20, width: 800, height: 500 }, 1500],
  ['comes back whole from a display that is gone', { x: 1842, y: 20, width: 800, height: 500 }, 560],
  ['comes back in a size that fits', { x: 1842, y: 20, width: 2400, height: 500 }, 0],
])('a window %s', (_what, window, x) => {
  expect(withinReach(window, display(0, 0, 1920, 1080)).x).toBe(x);
});
