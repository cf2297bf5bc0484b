import { type Rectangle, screen } from 'electron';

interface Point {
  x: number;
  y: number;
}

export interface ScreenUnits {
  /** What the system counts in pixels, in the units of the program's windows. */
  toUnits(rect: Rectangle): Rectangle;
  displayAt(point: Point): { bounds: Rectangle; workArea: Rectangle };
  primary(): { bounds: Rectangle; workArea: Rectangle };
}

const between = (from: Point, to: Point): Rectangle => ({
  ...from,
  width: to.x - from.x,
  height: to.y - from.y,
});

const toUnits = (rect: Rectangle): Rectangle => {
  const { x, y, width, height } = rect;
  if (process.platform === 'win32') {
    return between(
      screen.screenToDipPoint({ x, y }),
      screen.screenToDipPoint({ x: x + width, y: y + height }),
    );
  }
  // macOS answers in these units anyway.
  const scale = process.platform === 'linux' ? screen.getDisplayNearestPoint({ x, y }).scaleFactor || 1 : 1;
  return scale === 1 ? rect : { x: x / scale, y: y / scale, width: width / scale, height: height / scale };
};

export const systemScreenUnits: ScreenUnits = {
  toUnits,
  displayAt: ({ x, y }) => screen.getDisplayNearestPoint({ x: Math.round(x), y: Math.round(y) }),
  primary: () => screen.getPrimaryDisplay(),
};
