/** The screens and where the pointer is, in the units of the program's windows. */
import { EventEmitter } from 'node:events';
import type { Display, Point, Rectangle, Screen } from 'electron';
import x11 from 'x11';
import { pointerPosition } from './x11/askNow.ts';
import { type ScreenScale, screenScale } from './x11/screenScale.ts';
import { area, overlap, readWorkAreas } from './x11/workAreas.ts';
import type { XDisplay } from './x11/xDisplay.ts';

const events = new EventEmitter();
let displays: Display[] = [];

const distance = ({ x, y, width, height }: Rectangle, point: Point) =>
  Math.hypot(Math.max(x - point.x, 0, point.x - x - width), Math.max(y - point.y, 0, point.y - y - height));

const bestBy = (score: (display: Display) => number) =>
  displays.reduce((best, display) => (score(display) > score(best) ? display : best), displays[0]!);

let readings = 0;

const update = async (display: XDisplay, scale: ScreenScale) => {
  readings += 1;
  const reading = readings;
  const [scaleFactor, screens] = await Promise.all([scale.read(), display.screens()]);
  const workAreas = await readWorkAreas(display, screens);
  // Panels come up one after the other: a later reading knows more.
  if (reading !== readings) return;
  const scaled = ({ x, y, width, height }: Rectangle): Rectangle => ({
    x: Math.round(x / scaleFactor),
    y: Math.round(y / scaleFactor),
    width: Math.round(width / scaleFactor),
    height: Math.round(height / scaleFactor),
  });
  const before = displays;
  displays = screens.map((bounds, id) => {
    const workArea = scaled(workAreas[id]!);
    const { width, height } = scaled(bounds);
    return {
      id,
      label: '',
      scaleFactor,
      bounds: scaled(bounds),
      size: { width, height },
      workArea,
      workAreaSize: { width: workArea.width, height: workArea.height },
      rotation: 0,
      internal: false,
      detected: true,
    } as unknown as Display;
  });
  if (before.length > 0) tellChanges(before);
};

const tellChanges = (before: Display[]) => {
  for (const display of displays) {
    const old = before.find(({ id }) => id === display.id);
    if (!old) {
      events.emit('display-added', {}, display);
      continue;
    }
    const changed = (['bounds', 'workArea', 'scaleFactor'] as const).filter(
      (key) => JSON.stringify(old[key]) !== JSON.stringify(display[key]),
    );
    if (changed.length > 0) events.emit('display-metrics-changed', {}, display, changed);
  }
  for (const old of before) {
    if (!displays.some(({ id }) => id === old.id)) events.emit('display-removed', {}, old);
  }
};

/** Before the program is ready, so that it can be asked without waiting. */
export const readScreens = async (display: XDisplay): Promise<void> => {
  const scale = await screenScale(display);
  await update(display, scale);
  const workArea = await display.atom('_NET_WORKAREA');
  display.listen(display.root, x11.eventMask.PropertyChange! | x11.eventMask.StructureNotify!);
  display.onEvent(({ name, wid, atom }) => {
    const isResized = name === 'ConfigureNotify' && wid === display.root;
    const isNews = atom === workArea || scale.concerns(wid, atom as number);
    if (isResized || (name === 'PropertyNotify' && isNews)) void update(display, scale);
  });
};

/** Between the program's units and the screen's pixels. */
export const scaleFactor = (): number => displays[0]?.scaleFactor ?? 1;

const screenToDipPoint = ({ x, y }: Point): Point => ({
  x: Math.round(x / scaleFactor()),
  y: Math.round(y / scaleFactor()),
});

export const screen = Object.assign(events, {
  getPrimaryDisplay: () => displays[0]!,
  getAllDisplays: () => displays,
  getCursorScreenPoint: () => screenToDipPoint(pointerPosition()),
  screenToDipPoint,
  getDisplayNearestPoint: (point: Point) => bestBy(({ bounds }) => -distance(bounds, point)),
  getDisplayMatching: (rect: Rectangle) => bestBy(({ bounds }) => area(overlap(bounds, rect))),
} satisfies Partial<Record<keyof Screen, unknown>>);
