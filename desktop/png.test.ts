import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { decodePng, encodePng } from './png.ts';

test('reads the pixels that it wrote, and those of an icon', () => {
  const rgba = Buffer.from(Array.from({ length: 5 * 3 * 4 }, (_, at) => (at * 37) % 256));
  const picture = { width: 5, height: 3, rgba };
  expect(decodePng(encodePng(picture))).toEqual(picture);

  const icon = decodePng(readFileSync(new URL('../assets/icons/32x32.png', import.meta.url)));
  expect([icon.width, icon.height]).toEqual([32, 32]);
  // The corner is clear, the middle is painted.
  expect(icon.rgba[3]).toBe(0);
  expect(icon.rgba[(16 * 32 + 16) * 4 + 3]).toBe(255);
  expect(() => decodePng(Buffer.alloc(100))).toThrow('PNG');
});
