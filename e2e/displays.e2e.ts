/** Two displays of different size: each window comes up whole where the user works. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, switchExpansionOn, writeSnippet } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { startSessionBus } from './harness/sessionBus.ts';
import { openEditor, type Target } from './harness/targets.ts';
import { typeText } from './harness/typist.ts';

/** The second one stands to the left of the main one, and higher. */
const MONITORS = {
  main: { x: 1024, y: 224, width: 1280, height: 800 },
  second: { x: 0, y: 0, width: 1024, height: 768 },
};
const BAR = 40;

let display: Display;
let bus: { stop(): Promise<void> };
let program: Program;
let dashboard: Page;
let editor: Target;

const press = (...keys: string[]) => display.tool('xdotool', 'key', '--delay', '30', ...keys);
const inFront = async () => (await display.tool('xdotool', 'getactivewindow')).trim();
const moveTo = (window: string, { x, y }: { x: number; y: number }) =>
  display.tool('xdotool', 'windowmove', window, String(x), String(y));

beforeAll(async () => {
  display = await startDisplay({ monitors: [MONITORS.main, MONITORS.second] });
  bus = await startSessionBus(display);
  program = await startProgram({ display });
  dashboard = await program.page('dashboard');
  await createAccount(dashboard, 'grace@example.org', 'Grace Hopper');
  await writeSnippet(dashboard, ';sig', 'Short', 'Bye');
  await writeSnippet(dashboard, ';sig', 'Formal', 'Regards');
  await writeSnippet(dashboard, ';dear', 'Letter', 'Dear [#name#], welcome.');
  await writeSnippet(dashboard, ';office', 'Office', 'Our office');
  await switchExpansionOn(dashboard);
  editor = await openEditor(display, { accessible: true });
  await editor.bringToFront();
  const window = await inFront();
  await display.tool('xdotool', 'windowsize', window, '600', '400');
  await moveTo(window, { x: 200, y: 100 });
  // As a desktop's panel does, at the lower edge of the main display.
  const claim = `0,0,0,${BAR},0,0,0,0,0,0,1024,2303`;
  const property = '_NET_WM_STRUT_PARTIAL';
  const workArea = () => display.tool('xprop', '-root', '_NET_WORKAREA');
  const whole = await workArea();
  await display.tool('xprop', '-id', window, '-f', property, '32c', '-set', property, claim);
  // The program hears of it from the window manager, too, and then asks every window for its bars.
  if (!(await waitUntil(async () => (await workArea()) !== whole, 50, 10_000)))
    throw new Error('The bar gets no room');
  await pause(2000);
}, 240_000);
afterAll(async () => {
  await Promise.all([program?.stop(), editor?.stop()]);
  await bus?.stop();
  await display?.stop();
});

/** The room to each side of the visible window with that title on a display, negative where it stands out. */
const roomAround = async (title: string, { x, y, width, height }: (typeof MONITORS)['main']) => {
  const id = await display.tool('xdotool', 'search', '--onlyvisible', '--name', title).catch(() => '');
  if (!id) return null;
  const place = await display.tool('xdotool', 'getwindowgeometry', '--shell', id.trim().split('\n')[0]!);
  const [left, top, wide, high] = ['X', 'Y', 'WIDTH', 'HEIGHT'].map((name) =>
    Number(new RegExp(`^${name}=(-?\\d+)`, 'm').exec(place)?.[1]),
  ) as [number, number, number, number];
  return [left - x, x + width - left - wide, top - y, y + height - top - high];
};
const isWhole = (room: number[] | null) => room?.every((side) => side >= 0) ?? false;
/** How much further the window is from the left than from the right, and from the top than from the bottom. */
const offCentre = async (title: string, monitor: keyof typeof MONITORS) => {
  const room = await roomAround(title, MONITORS[monitor]);
  if (!isWhole(room)) return `elsewhere: ${room}`;
  const [left, right, top, bottom] = room as [number, number, number, number];
  const bar = monitor === 'main' ? BAR : 0;
  return [left - right, top - (bottom - bar)].map((off) => (Math.abs(off) < 2 ? 0 : off));
};
const standsInTheMiddle = (title: string, monitor: keyof typeof MONITORS) =>
  expect.poll(() => offCentre(title, monitor)).toEqual([0, 0]);

const callers = {
  'quick-access': () => press('alt+c'),
  picker: () => press('semicolon', 's', 'i', 'g'),
  replacements: () => press('semicolon', 'd', 'e', 'a', 'r'),
};

test.each([
  ['quick-access', 'main', 'main'],
  ['quick-access', 'second', 'second'],
  ['picker', 'main', 'main'],
  ['picker', 'second', 'second'],
  // By the caret, wherever the mouse is.
  ['replacements', 'main', 'second'],
] as const)(
  'the window "%s" with the mouse on the %s display opens on the %s',
  async (name, mouse, monitor) => {
    await editor.focus();
    const { x, y } = MONITORS[mouse];
    await display.tool('xdotool', 'mousemove', String(x + 400), String(y + 300));
    await callers[name]();
    const window = await program.pageWithKeyboard(name);
    await standsInTheMiddle(await window.title(), monitor);
    if (name === 'quick-access') {
      const other = mouse === 'main' ? 'second' : 'main';
      await moveTo(await inFront(), { x: MONITORS[other].x + 20, y: MONITORS[other].y + 20 });
      await standsInTheMiddle(await window.title(), other);
    }
    await press('Escape');
  },
);

test('a window that stays open comes to the workspace on which it is called', async () => {
  const workspace = async () => Number(await display.tool('xdotool', 'get_desktop'));
  await editor.focus();
  await callers['quick-access']();
  const pin = (await program.pageWithKeyboard('quick-access')).getByRole('button', {
    name: 'Keep window open',
  });
  await pin.click();
  await display.tool('xdotool', 'set_desktop', '1');
  await expect.poll(workspace).toBe(1);
  await callers['quick-access']();
  await program.pageWithKeyboard('quick-access');
  expect(await workspace()).toBe(1);
  await pin.click();
  await press('Escape');
  await display.tool('xdotool', 'set_desktop', '0');
});

test('suggestions stand on the display where somebody types', async () => {
  await editor.focus();
  await typeText(display, 'our offi', 200);
  await expect.poll(() => roomAround('Raradi Suggestions', MONITORS.second)).toSatisfy(isWhole);
  await press('Escape');
});

test('the dashboard comes back from a display that was unplugged', async () => {
  const title = '^Tandrivel Raradi$';
  const id = (await display.tool('xdotool', 'search', '--onlyvisible', '--name', title)).trim();
  await display.tool('xdotool', 'windowactivate', '--sync', id);
  // Maximised it would go by itself. On a busy display two clicks are not always a double one.
  const isFree = async () => {
    const state = await display.tool('xprop', '-id', id, '_NET_WM_STATE');
    if (!state.includes('MAXIMIZED')) return true;
    await display.tool('xdotool', 'mousemove', '1500', '234', 'click', '--repeat', '2', '--delay', '50', '1');
    return false;
  };
  await expect.poll(isFree, { interval: 500 }).toBe(true);
  await display.tool('xdotool', 'windowsize', id, '800', '500');
  await moveTo(id, { x: 60, y: 60 });
  await expect.poll(() => roomAround(title, MONITORS.second)).toSatisfy(isWhole);
  await display.tool('xrandr', '--delmonitor', 'monitor1');
  const raised = async () => {
    // The program hears of the display a moment after it is gone.
    await dashboard.evaluate(() => window.tandrivel!.api.invoke('raiseMainWindow'));
    return roomAround(title, MONITORS.main);
  };
  await expect.poll(raised).toSatisfy(isWhole);
});
