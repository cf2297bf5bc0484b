import { expect, test } from 'vitest';
import { readSettings, scaleOf } from './screenScale.ts';

const word = (value: number) => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32LE(value);
  return bytes;
};
const text = (value: string) => Buffer.from(value.padEnd((value.length + 3) & ~3, '\0'));
const setting = (name: string, type: number, value: Buffer) =>
  Buffer.concat([Buffer.from([type, 0, name.length, 0]), text(name), word(0), value]);

test('the numbers are found among all kinds of settings', () => {
  const settings = [
    setting('Net/ThemeName', 1, Buffer.concat([word(5), text('Light')])),
    setting('Xft/DPI', 0, word(98304)),
    setting('Some/Colour', 2, Buffer.alloc(8)),
    setting('Gdk/WindowScalingFactor', 0, word(2)),
  ];
  const data = Buffer.concat([Buffer.alloc(8), word(settings.length), ...settings]);
  expect([...readSettings(data)]).toEqual([
    ['Xft/DPI', 98304],
    ['Gdk/WindowScalingFactor', 2],
  ]);
  expect(readSettings(Buffer.alloc(0)).size).toBe(0);
});

// As a page's own `devicePixelRatio` was there.
test.each([
  [{}, '', 1],
  [{}, 'Xft.dpi:\t150', 1.5625],
  [{ 'Xft/DPI': 112640 }, 'Xft.dpi:\t192', 1.140625],
  [{ 'Xft/DPI': 73728 }, '', 0.75],
  [{ 'Gdk/WindowScalingFactor': 2 }, '', 2],
  [{ 'Gdk/WindowScalingFactor': 2, 'Xft/DPI': 122880 }, '', 2.5],
  // GNOME names both: the second holds the factor already.
  [{ 'Gdk/WindowScalingFactor': 2, 'Gdk/UnscaledDPI': 98304, 'Xft/DPI': 196608 }, 'Xft.dpi:\t192', 2],
])('settings %j and resources "%s" make %s', (settings, resources, scale) => {
  expect(scaleOf(new Map(Object.entries(settings)), resources)).toBe(scale);
});
