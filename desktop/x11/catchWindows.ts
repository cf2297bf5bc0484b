import { setTimeout } from 'node:timers/promises';
import x11 from 'x11';
import { withdraw } from './topWindow.ts';
import type { XDisplay } from './xDisplay.ts';

/** The browser's helper windows are no larger than this. */
const HELPER_SIZE = 10;
const FAR_AWAY = -20_000;
/** On a busy machine a window may name its process late. */
const OWNER_TRIES = 200;
const LOOK_EVERY_MS = 250;
/** The browser sets it right before it shows a window. */
const ABOUT_TO_SHOW = '_NET_WM_USER_TIME';
/** All resources of one X client share the bits above these. */
const CLIENT_SHIFT = 21;

export interface WindowCatcher {
  /** The next window of the browser whose class holds this name; it is not on the screen. */
  next(className: string): Promise<number>;
}

/**
 * The browser shows every window that it opens. This takes them off before the window manager sees them, so that
 * none flashes up or takes the focus from where the user types.
 */
export const catchWindows = (display: XDisplay, browserPid: number): WindowCatcher => {
  const { x, root } = display;
  const caught = new Set<number>();
  const expected: { className: string; resolve(window: number): void }[] = [];
  let client: number | undefined;

  display.listen(root, x11.eventMask.SubstructureNotify!);

  /** A window names its process a moment after it was made, and shows only much later. */
  const isBrowsers = async (window: number) => {
    for (let tries = 0; tries < OWNER_TRIES; tries += 1) {
      const owner = await display.property(window, '_NET_WM_PID');
      if (owner) return owner.data.readUInt32LE(0) === browserPid;
      await setTimeout(1);
    }
    return false;
  };

  const release = (window: number) => {
    if (!caught.delete(window)) return;
    withdraw(display, window);
    x.ChangeWindowAttributes(window, { overrideRedirect: 0 });
    void handOver(window);
  };

  /**
   * A window manager that was just asked to show a window drops it when it finds it held: nobody would ever show it.
   * And one that was fast has shown it before it was held.
   */
  const releaseLate = async (window: number) => {
    for (let looks = 0; caught.has(window); ) {
      await setTimeout(LOOK_EVERY_MS);
      if (await display.property(window, ABOUT_TO_SHOW)) looks += 1;
      if (looks === 2 && caught.has(window)) x.MapWindow(window);
      if (looks === 3) release(window);
    }
  };

  const hold = (window: number) => {
    caught.add(window);
    x.ChangeWindowAttributes(window, { overrideRedirect: 1 });
    x.ConfigureWindow(window, { x: FAR_AWAY });
    void releaseLate(window);
  };

  const noteNew = async (window: number) => {
    // From the second window on the client is known, and nothing has to be asked.
    if (client === undefined && (await isBrowsers(window))) client = window >>> CLIENT_SHIFT;
    if (window >>> CLIENT_SHIFT === client) hold(window);
  };

  const handOver = async (window: number) => {
    const name = (await display.property(window, 'WM_CLASS'))?.data.toString() ?? '';
    const at = expected.findIndex(({ className }) => name.includes(className));
    // What nobody expects is a popup that its page may not have: it stays unseen until it is closed.
    if (at >= 0) expected.splice(at, 1)[0]!.resolve(window);
  };

  display.onEvent((event) => {
    if (event.name === 'CreateNotify' && !event.overrideRedirect && (event.width as number) > HELPER_SIZE) {
      void noteNew(event.wid);
    }
    // A window that the manager has framed already came through before it could be held.
    if (event.name === 'MapNotify' || event.name === 'ReparentNotify') release(event.wid);
    if (event.name === 'DestroyNotify') caught.delete(event.wid);
  });

  return {
    next: (className) => new Promise((resolve) => expected.push({ className, resolve })),
  };
};
