import type { Display } from './display.ts';

/** Where the suggestions' popup is; null while it isn't seen. */
export const popupPlace = async (display: Display) => {
  const found = await display
    .tool('xdotool', 'search', '--onlyvisible', '--name', 'Raradi Suggestions')
    .catch(() => '');
  const id = found.trim().split('\n')[0];
  if (!id) return null;
  const place = await display.tool('xdotool', 'getwindowgeometry', '--shell', id);
  const [x, y, width, height] = ['X', 'Y', 'WIDTH', 'HEIGHT'].map((name) =>
    Number(new RegExp(`^${name}=(-?\\d+)`, 'm').exec(place)?.[1]),
  ) as [number, number, number, number];
  return { x, y, width, height };
};
