/** A window manager that takes its time: what the program hears of its windows meanwhile, and what it asks for. */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import x11, { type XEvent } from 'x11';
import { pause } from '#shared/pause.ts';
import { type Bounds, type TopWindow, topWindow } from '../desktop/x11/topWindow.ts';
import type { XDisplay, xDisplay } from '../desktop/x11/xDisplay.ts';
import { type Display, startDisplay } from './harness/display.ts';

const WISH = { x: 400, y: 300, width: 200, height: 100 };
const BORDER = { x: 5, y: 20 };

let display: Display;
let program: XDisplay;
let manager: XDisplay;
let id: number;
let window: TopWindow;
const moved: Bounds[] = [];
const asked: XEvent[] = [];

const connect = async () => {
  vi.resetModules();
  const { xDisplay: fresh } = (await import('../desktop/x11/xDisplay.ts')) as { xDisplay: typeof xDisplay };
  return fresh();
};

/** Puts a frame around the window, which stands in the corner until it shows. */
const frame = async () => {
  const { x, root } = manager;
  const around = x.AllocID();
  x.CreateWindow(around, root, 0, 0, 210, 125, 0, 0, 0, 0, {});
  x.ReparentWindow(id, around, BORDER.x, BORDER.y);
  x.MapWindow(id);
  await pause(100);
  x.ConfigureWindow(around, { x: WISH.x - BORDER.x, y: WISH.y - BORDER.y });
  x.MapWindow(around);
};
const isOnScreen = async () => (await display.tool('xwininfo', '-id', String(id))).includes('IsViewable');

beforeAll(async () => {
  display = await startDisplay({ bare: true });
  process.env.DISPLAY = display.name;
  program = await connect();
  manager = await connect();
  manager.listen(manager.root, x11.eventMask.SubstructureRedirect! | x11.eventMask.SubstructureNotify!);
  manager.onEvent((event) => asked.push(event));
});
afterAll(() => display.stop());

const take = async () => {
  window = await topWindow(program, id, {
    focus() {},
    blur() {},
    away() {},
    states() {},
    moved: (bounds) => moved.push(bounds),
  });
};

beforeEach(async () => {
  id = program.x.AllocID();
  program.x.CreateWindow(id, program.root, 0, 0, 50, 50, 0, 0, 0, 0, {});
  moved.length = 0;
  asked.length = 0;
  await take();
});

afterEach(() => window.dispose());

const isAskedToShow = () => expect.poll(() => asked.map(({ name }) => name)).toContain('MapRequest');

test('a window is nowhere until its frame shows', async () => {
  window.show({ focus: false });
  await isAskedToShow();
  await frame();
  await expect.poll(() => moved).toEqual([{ ...WISH, width: 50, height: 50 }]);
  await pause(100);
  expect(moved).toHaveLength(1);
});

test('a window that was hidden meanwhile does not come up late', async () => {
  window.show({ focus: true });
  await isAskedToShow();
  window.hide();
  await frame();
  await expect.poll(isOnScreen).toBe(false);
  await pause(100);
  expect(await isOnScreen()).toBe(false);
  expect(moved).toEqual([]);
});

test('a window that came up before the program had it goes', async () => {
  window.dispose();
  program.x.MapWindow(id);
  await isAskedToShow();
  await frame();
  await expect.poll(isOnScreen).toBe(true);
  await take();
  await expect.poll(isOnScreen).toBe(false);
});
