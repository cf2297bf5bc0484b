import { expect, test } from 'vitest';
import type { XEvent } from 'x11';
import { catchWindows } from './catchWindows.ts';
import type { XDisplay } from './xDisplay.ts';

const PID = 77;
const WINDOW = 0x600002;
const properties: Record<string, Buffer> = {
  _NET_WM_PID: Buffer.from(Uint32Array.of(PID).buffer),
  _NET_WM_USER_TIME: Buffer.alloc(4),
  WM_CLASS: Buffer.from('page.html'),
};

test.each([
  ['is shown after it was held', true, ['MapNotify']],
  ['was dropped by the window manager', true, []],
  ['was shown before it could be held', false, []],
])('a window that %s is handed over, off the screen', async (_, answersMap, told) => {
  const listeners: ((event: XEvent) => void)[] = [];
  const tell = (name: string) => {
    for (const listener of listeners) listener({ name, wid: WINDOW, width: 800, overrideRedirect: 0 });
  };
  const calls: string[] = [];
  const x = {
    ChangeWindowAttributes: (_: number, { overrideRedirect }: { overrideRedirect: number }) =>
      calls.push(overrideRedirect ? 'hold' : 'let go'),
    ConfigureWindow() {},
    UnmapWindow: () => calls.push('unmap'),
    SendEvent() {},
    MapWindow: () => answersMap && tell('MapNotify'),
  };
  const display = {
    x,
    root: 1,
    listen() {},
    property: async (_: number, name: string) => ({ data: properties[name] }),
    onEvent: (listener: (event: XEvent) => void) => listeners.push(listener),
  };
  const next = catchWindows(display as unknown as XDisplay, PID).next('page.html');
  tell('CreateNotify');
  await expect.poll(() => calls).toContain('hold');
  for (const name of told) tell(name);
  expect(await next).toBe(WINDOW);
  expect(calls).toEqual(['hold', 'unmap', 'let go']);
});
