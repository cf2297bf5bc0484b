/** What the desktop's bars leave free on each screen, in pixels. */
import type { Rectangle } from 'electron';
import type { XDisplay } from './xDisplay.ts';

/** How far it reaches in from an edge of the whole desktop, and from where to where along that edge. */
export interface Bar {
  edge: 'left' | 'right' | 'top' | 'bottom';
  reach: number;
  from: number;
  to: number;
}

export const overlap = (a: Rectangle, b: Rectangle): Rectangle => {
  const x = Math.max(a.x, b.x);
  const y = Math.max(a.y, b.y);
  return {
    x,
    y,
    width: Math.max(0, Math.min(a.x + a.width, b.x + b.width) - x),
    height: Math.max(0, Math.min(a.y + a.height, b.y + b.height) - y),
  };
};
export const area = ({ width, height }: Rectangle): number => width * height;

interface Size {
  width: number;
  height: number;
}

/** The part of the desktop on this side of the bar. */
const beside = ({ edge, reach }: Bar, { width, height }: Size): Rectangle => {
  const isUpright = edge === 'left' || edge === 'right';
  return {
    x: edge === 'left' ? reach : 0,
    y: edge === 'top' ? reach : 0,
    width: isUpright ? width - reach : width,
    height: isUpright ? height : height - reach,
  };
};

export const freeArea = (screen: Rectangle, bars: readonly Bar[], desktop: Size): Rectangle =>
  bars.reduce((free, bar) => {
    const isUpright = bar.edge === 'left' || bar.edge === 'right';
    const start = isUpright ? screen.y : screen.x;
    const end = start + (isUpright ? screen.height : screen.width);
    const rest = overlap(free, beside(bar, desktop));
    // One that would cover the whole screen stands on the next one.
    return bar.to >= start && bar.from < end && area(rest) > 0 ? rest : free;
  }, screen);

const readNumbers = async (display: XDisplay, window: number, name: string): Promise<number[]> => {
  const data = (await display.property(window, name))?.data ?? Buffer.alloc(0);
  return Array.from({ length: data.length >> 2 }, (_, at) => data.readUInt32LE(at * 4));
};

const readBars = async (display: XDisplay): Promise<Bar[]> => {
  const windows = await readNumbers(display, display.root, '_NET_CLIENT_LIST');
  const claims = await Promise.all(windows.map((id) => readNumbers(display, id, '_NET_WM_STRUT_PARTIAL')));
  return claims.flatMap((claim) =>
    (['left', 'right', 'top', 'bottom'] as const).flatMap((edge, at) => {
      const [reach, from = 0, to = 0] = [claim[at], claim[4 + 2 * at], claim[5 + 2 * at]];
      return reach ? [{ edge, reach, from, to }] : [];
    }),
  );
};

/** In the order of the screens, the main one first. */
export const readWorkAreas = async (display: XDisplay, screens: Rectangle[]): Promise<Rectangle[]> => {
  const { root } = display;
  const [bars, [width = 0, height = 0], whole] = await Promise.all([
    readBars(display),
    readNumbers(display, root, '_NET_DESKTOP_GEOMETRY'),
    readNumbers(display, root, '_NET_WORKAREA'),
  ]);
  if (bars.length > 0) return screens.map((screen) => freeArea(screen, bars, { width, height }));
  // Some desktops draw their bars themselves, on the main screen.
  const free = { x: whole[0] ?? 0, y: whole[1] ?? 0, width: whole[2] ?? 0, height: whole[3] ?? 0 };
  return screens.map((screen, at) => {
    const rest = overlap(screen, free);
    return at === 0 && area(rest) > 0 ? rest : screen;
  });
};
