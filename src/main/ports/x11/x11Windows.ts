/** What the X server tells about the window in front. Every question answers null where there is no telling. */

import type { ScreenRect } from '../foregroundWindow.ts';
import { foreignFunctions } from '../foreignFunctions.ts';
import { sharedX11Display, type X11Display } from './x11Display.ts';
import { ATOM, x11Properties } from './x11Properties.ts';
import { isAlone, whileAlone, x11Strokes } from './x11Strokes.ts';

/** Focus on nothing, and focus that follows the pointer: neither is a window. */
const NO_WINDOW = new Set([0, 1]);

const CLIENT_MESSAGE = 33;
const REVERT_TO_PARENT = 2;
const CURRENT_TIME = 0;
/** Window managers obey a pager at once, and hold an application's own wish back while the user types. */
const FROM_PAGER = 2;
const SUBSTRUCTURE_EVENTS = 0x180000;
const PROPERTY_CHANGES = 0x400000;
const MOST_PARENTS = 32;
const MOST_WINDOWS = 1024;
const SMALLEST = { width: 50, height: 30 };
const FARTHEST = 32768;

const bind = (connection: X11Display) => {
  const { display, xlib } = connection;
  const { decode } = foreignFunctions();
  const { atom, read, touch } = x11Properties(connection);
  const free = xlib.func('int XFree(void *data)');
  const rootWindow = xlib.func('unsigned long XDefaultRootWindow(void *display)');
  const getInputFocus = xlib.func('int XGetInputFocus(void *display, void *window, void *revertTo)');
  const setInputFocus = xlib.func(
    'int XSetInputFocus(void *display, unsigned long window, int revertTo, unsigned long time)',
  );
  const raise = xlib.func('int XRaiseWindow(void *display, unsigned long window)');
  const sendEvent = xlib.func(
    'int XSendEvent(void *display, unsigned long window, int propagate, long mask, void *event)',
  );
  const grabServer = xlib.func('int XGrabServer(void *display)');
  const ungrabServer = xlib.func('int XUngrabServer(void *display)');
  const flush = xlib.func('int XFlush(void *display)');
  const getGeometry = xlib.func(
    'int XGetGeometry(void *display, unsigned long window, void *root, void *x, void *y, void *width, void *height, void *border, void *depth)',
  );
  const translate = xlib.func(
    'int XTranslateCoordinates(void *display, unsigned long from, unsigned long to, int x, int y, void *toX, void *toY, void *child)',
  );
  const createWindow = xlib.func(
    'unsigned long XCreateSimpleWindow(void *display, unsigned long parent, int x, int y, unsigned int width, unsigned int height, unsigned int border, unsigned long borderColor, unsigned long color)',
  );
  const selectInput = xlib.func('int XSelectInput(void *display, unsigned long window, long mask)');
  const waitForEvent = xlib.func(
    'int XWindowEvent(void *display, unsigned long window, long mask, void *event)',
  );
  const queryTree = xlib.func(
    'int XQueryTree(void *display, unsigned long window, void *root, void *parent, void *children, void *count)',
  );

  // Reused for every answer: these questions are asked on the way of each expansion.
  const [a, b, c, d, e, f, g] = Array.from({ length: 7 }, () => Buffer.alloc(8)) as [
    Buffer,
    Buffer,
    Buffer,
    Buffer,
    Buffer,
    Buffer,
    Buffer,
  ];
  const root = Number(rootWindow(display));

  let clock = 0;
  /** The server's time of this moment: the event of a change names it. */
  const serverTime = () => {
    if (!clock) {
      clock = Number(createWindow(display, root, -10, -10, 1, 1, 0, 0, 0));
      selectInput(display, clock, PROPERTY_CHANGES);
    }
    touch(clock);
    const event = Buffer.alloc(192);
    // One for the change and one for taking it back.
    for (const _ of [1, 2]) waitForEvent(display, clock, PROPERTY_CHANGES, event);
    return event.readBigInt64LE(48);
  };

  return {
    root,
    number: (window: number, name: string, type: number) =>
      read(window, name, type, 1, (data) => Number(decode.ulong(data))),
    /** The windows that the window manager knows. */
    managed: () =>
      read(root, '_NET_CLIENT_LIST', ATOM.window, MOST_WINDOWS, (data, items) =>
        Array.from(decode(data, 'unsigned long', items) as ArrayLike<number | bigint>, Number),
      ) ?? [],
    text: (window: number, name: string, type = ATOM.string) =>
      read(window, name, type, 256, (data, items) => decode.string(data, items)),
    inputFocus() {
      getInputFocus(display, a, b);
      return Number(a.readBigUInt64LE());
    },
    parentOf(window: number) {
      if (!queryTree(display, window, a, b, c, d)) return 0;
      const children = c.readBigUInt64LE();
      if (children) free(children);
      return Number(b.readBigUInt64LE());
    },
    /** Without the shadow that some applications draw around their windows. */
    rectOf(window: number): ScreenRect | null {
      const shadow = read(window, '_GTK_FRAME_EXTENTS', ATOM.cardinal, 4, (data, items) =>
        Array.from(decode(data, 'unsigned long', items) as ArrayLike<number | bigint>, Number),
      );
      const [left = 0, right = 0, top = 0, bottom = 0] = shadow ?? [];
      if (!getGeometry(display, window, a, b, c, d, e, f, g)) return null;
      const width = d.readUInt32LE() - left - right;
      const height = e.readUInt32LE() - top - bottom;
      if (!translate(display, window, root, left, top, a, b, c)) return null;
      return { x: a.readInt32LE(), y: b.readInt32LE(), width, height };
    },
    /** Nobody else, the window manager included, changes anything on the display while `act` runs. */
    alone<T>(act: () => T): T {
      grabServer(display);
      try {
        return whileAlone(act);
      } finally {
        ungrabServer(display);
        flush(display);
      }
    },
    touch,
    activate(window: number) {
      const message = atom('_NET_ACTIVE_WINDOW');
      if (message) {
        const event = Buffer.alloc(192);
        event.writeInt32LE(CLIENT_MESSAGE, 0);
        event.writeBigUInt64LE(BigInt(window), 32);
        event.writeBigUInt64LE(BigInt(message), 40);
        event.writeInt32LE(32, 48);
        event.writeBigInt64LE(BigInt(FROM_PAGER), 56);
        // Without it some take the wish for an application's own after all.
        event.writeBigInt64LE(serverTime(), 64);
        sendEvent(display, root, 0, SUBSTRUCTURE_EVENTS, event);
      } else {
        raise(display, window);
        setInputFocus(display, window, REVERT_TO_PARENT, CURRENT_TIME);
      }
      flush(display);
    },
  };
};

type X11Windows = ReturnType<typeof bind>;

let bound: X11Windows | null | undefined;

const windows = (): X11Windows | null => {
  if (bound !== undefined) return bound;
  bound = null;
  try {
    const connection = sharedX11Display();
    if (connection) bound = bind(connection);
  } catch {
    // Too old a library: there is no telling.
  }
  return bound;
};

let boundToStrokes: X11Windows | undefined;

/** For questions between which keys are pressed: the display is held for one connection, and others stand still. */
const windowsOfStrokes = (): X11Windows | null => {
  const strokes = windows() && x11Strokes();
  if (!strokes) return null;
  boundToStrokes ??= bind(strokes);
  return boundToStrokes;
};

const ask = <T>(question: (x11: X11Windows) => T | null): T | null => {
  try {
    const x11 = isAlone() ? null : windows();
    return x11 && question(x11);
  } catch {
    return null;
  }
};

const namedActive = (x11: X11Windows) => x11.number(x11.root, '_NET_ACTIVE_WINDOW', ATOM.window) || null;

const focused = (x11: X11Windows) => {
  const window = x11.inputFocus();
  return NO_WINDOW.has(window) ? null : window;
};

/** An application's window around one of its parts. */
const topLevelOf = (x11: X11Windows, window: number) => {
  let current = window;
  for (let steps = 0; steps < MOST_PARENTS; steps += 1) {
    const parent = x11.parentOf(current);
    if (!parent || parent === x11.root) break;
    current = parent;
  }
  return current;
};

/**
 * Whether keys go to this window or a part of it. The name of the active window lags behind when the user changes
 * windows, the keyboard's focus does not.
 */
const hasKeyboard = (x11: X11Windows, window: number): boolean => {
  let current = x11.inputFocus();
  if (NO_WINDOW.has(current)) return false;
  for (let steps = 0; steps < MOST_PARENTS && current && current !== x11.root; steps += 1) {
    if (current === window) return true;
    // Another application's window: the window manager marks each of them.
    if (x11.number(current, 'WM_STATE', ATOM.any) !== null) return false;
    current = x11.parentOf(current);
  }
  // A menu or an input method's box, which belongs to the window that is still the active one.
  return namedActive(x11) === window;
};

/**
 * Runs `act` only while this window has the keyboard, and keeps it there meanwhile, so that not one key can land
 * elsewhere. Answers whether it ran. `act` must be short: the whole display waits for it.
 */
export const whileX11WindowHasKeyboard = (window: number, act: () => void): boolean => {
  const x11 = windowsOfStrokes();
  if (!x11) {
    act();
    return true;
  }
  return x11.alone(() => {
    if (!hasKeyboard(x11, window)) return false;
    act();
    return true;
  });
};

export const getX11ActiveWindowId = (): number | null => ask((x11) => namedActive(x11) ?? focused(x11));

export const getX11FocusedWindowPid = (): number | null => {
  const window = getX11ActiveWindowId();
  return window === null ? null : ask((x11) => x11.number(window, '_NET_WM_PID', ATOM.cardinal) || null);
};

export const getX11FocusedWindowTitle = (): string | null => {
  const window = getX11ActiveWindowId();
  return window === null ? null : ask((x11) => x11.text(window, '_NET_WM_NAME', ATOM.any) ?? null);
};

/** The processes that have a window of their own, as far as their windows tell. */
export const getX11WindowPids = (): Set<number> => {
  const pids = ask((x11) => x11.managed().map((window) => x11.number(window, '_NET_WM_PID', ATOM.cardinal)));
  return new Set(pids?.filter((pid) => pid !== null));
};

export const getX11WindowTitles = (): string[] =>
  ask((x11) => x11.managed().map((window) => x11.text(window, '_NET_WM_NAME', ATOM.any) ?? '')) ?? [];

export const getX11FocusedWindowRect = (): ScreenRect | null =>
  ask((x11) => {
    const part = focused(x11);
    const window = namedActive(x11) ?? (part && topLevelOf(x11, part));
    const rect = window ? x11.rectOf(window) : null;
    if (!rect || rect.width <= SMALLEST.width || rect.height <= SMALLEST.height) return null;
    return Math.abs(rect.x) <= FARTHEST && Math.abs(rect.y) <= FARTHEST ? rect : null;
  });

/** Brings a window to the front and gives it the keyboard. */
export const x11FocusWindow = (window: number): void => {
  ask((x11) => x11.activate(window));
};

/** Gives the window's application an event without any effect. */
export const touchX11Window = (window: number): void => {
  ask((x11) => {
    x11.touch(window);
    return null;
  });
};

/** Whether an input method runs, which sees each key before the applications act on it. */
export const hasX11InputMethod = (): boolean =>
  ask((x11) => x11.number(x11.root, 'XIM_SERVERS', ATOM.atom)) !== null;

const roleOf = (window: number) =>
  ask((x11) => x11.text(window, 'WM_WINDOW_ROLE') ?? null)?.split('\0')[0] ?? '';

/** Chromium, Firefox and what is built on them, such as applications whose windows are pages. */
export const showsPages = (window: number): boolean => /^(browser|pop-up)/.test(roleOf(window));

/** Applications that are built on one have a longer name for their windows. */
export const isX11BrowserInFront = (): boolean => {
  const window = getX11ActiveWindowId();
  return window !== null && /^(browser|pop-up)$/.test(roleOf(window));
};

/** The window class of the application in front, such as "XTerm". */
export const getForegroundLinuxClass = (): string | null => {
  const window = getX11ActiveWindowId();
  if (window === null) return null;
  // Two texts that end in a zero: the instance's name and the class.
  return ask((x11) => x11.text(window, 'WM_CLASS')?.split('\0')[1] || null);
};
