import { expect, test } from 'vitest';
import { roundedShape } from './roundedShape.ts';

test('cuts the corners and nothing else', () => {
  const strips = roundedShape({ x: 10, y: 20, width: 100, height: 40, radius: 8 });
  const covers = (px: number, py: number) =>
    strips.some(([x, y, width, height]) => px >= x && px < x + width && py >= y && py < y + height);
  expect([covers(10, 20), covers(109, 20), covers(10, 59), covers(109, 59)]).toEqual([
    false,
    false,
    false,
    false,
  ]);
  expect([covers(60, 20), covers(60, 59), covers(10, 40), covers(109, 40)]).toEqual([true, true, true, true]);
  expect(covers(60, 60)).toBe(false);
  expect(roundedShape({ x: 0, y: 0, width: 5, height: 5, radius: 0 })).toEqual([[0, 0, 5, 5]]);
});
