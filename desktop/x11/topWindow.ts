/** One window of the program as the window manager sees it. */
import x11 from 'x11';
import type { Pixels } from '../png.ts';
import type { Strip } from './roundedShape.ts';
import type { XDisplay } from './xDisplay.ts';

export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}
export interface Limits {
  min?: { width: number; height: number };
  max?: { width: number; height: number };
}

/** What a window can be besides shown: the names of the window manager's states. */
const STATES = {
  above: ['_NET_WM_STATE_ABOVE'],
  attention: ['_NET_WM_STATE_DEMANDS_ATTENTION'],
  fullscreen: ['_NET_WM_STATE_FULLSCREEN'],
  maximized: ['_NET_WM_STATE_MAXIMIZED_VERT', '_NET_WM_STATE_MAXIMIZED_HORZ'],
  offTaskbar: ['_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'],
  everywhere: ['_NET_WM_STATE_STICKY'],
  minimized: ['_NET_WM_STATE_HIDDEN'],
} as const;
export type WindowState = keyof typeof STATES;

const ATOMS = [
  'ATOM',
  'CARDINAL',
  'WM_CHANGE_STATE',
  'WM_CLASS',
  'WM_HINTS',
  'WM_NORMAL_HINTS',
  'WM_SIZE_HINTS',
  'WM_TRANSIENT_FOR',
  'STRING',
  'UTF8_STRING',
  'WINDOW',
  '_KDE_NET_WM_ACTIVITIES',
  '_MOTIF_WM_HINTS',
  '_NET_ACTIVE_WINDOW',
  '_NET_WM_ICON',
  '_NET_WM_NAME',
  '_NET_WM_PID',
  '_NET_WM_STATE',
  '_NET_WM_USER_TIME',
  '_NET_WM_WINDOW_OPACITY',
  ...Object.values(STATES).flat(),
] as const;

const REPLACE = 0;
const APPEND = 2;
const PIECE = 128 * 1024;
const NORMAL = 1;
const ICONIC = 3;
/** Hints: it takes the keyboard, and how it comes up. */
const INPUT_AND_STATE = 3;
/** On the screen, with every frame around it. */
const VIEWABLE = 2;
const FROM_PAGER = 2;
const OFF = 0;
const ON = 1;
const REVERT_TO_PARENT = 2;
const SETTLES_MS = 10;
const ADDRESS = /\.html$/;
/** What the browser still had under way for a window may bring it back for so long. */
const MINIMIZED_MS = 300;
/** A browser that takes longer to focus a page hangs: its window must be free to come back. */
const FOCUSES_WITHIN_MS = 5000;
/** While a program starts, the window manager may hear of it long after the browser has called it done. */
const FIRST_FOCUS_MS = 1000;
/** A grab takes the focus for a moment only, as a menu or a hotkey does. */
const BY_GRAB = [1, 2];

/** Size hints: the user's place and size are to be kept as they are. */
const PLACED = 1 | 2 | 4 | 8;
const HAS_MIN = 16;
const HAS_MAX = 32;
/** The page's own corner goes where it was asked to, not that of the frame around it. */
const HAS_GRAVITY = 512;
const STATIC_GRAVITY = 10;

/** Takes a window from the screen, as window managers want to be told. */
export const withdraw = ({ x, root }: XDisplay, window: number): void => {
  x.UnmapWindow(window);
  x.SendEvent(root, false, x11.eventMask.SubstructureRedirect! | x11.eventMask.SubstructureNotify!, {
    name: 'UnmapNotify',
    seq: 0,
    event: root,
    wid: window,
    fromConfigure: 0,
  });
};

/** Windows that share a picture share these as well. */
const wordsOf = new WeakMap<Pixels, Buffer>();

const iconWords = (picture: Pixels): Buffer => {
  const known = wordsOf.get(picture);
  if (known) return known;
  const { width, height, rgba } = picture;
  const words = Buffer.alloc(rgba.length + 8);
  words.writeUInt32LE(width);
  words.writeUInt32LE(height, 4);
  for (let at = 0; at < rgba.length; at += 4) {
    const pixel = rgba.readUInt32BE(at);
    words.writeUInt32LE(((pixel >>> 8) | (pixel << 24)) >>> 0, at + 8);
  }
  wordsOf.set(picture, words);
  return words;
};

export interface WindowEvents {
  focus(): void;
  blur(): void;
  moved(bounds: Bounds): void;
  /** Hidden or minimised. */
  away(): void;
  states(now: ReadonlySet<WindowState>): void;
}

export interface TopWindow {
  id: number;
  /** Without the manager the window is always above, never gets the focus and stands where it is put. */
  setManaged(managed: boolean): void;
  /** Else the desktop takes the window for one of the browser's. */
  setOwner(program: string, pid: number): void;
  setFrame(shown: boolean): void;
  /** Stays above that window, and goes where it goes. */
  setParent(id: number): void;
  setBounds(bounds: Partial<Bounds>): void;
  setLimits(limits: Limits): void;
  /** The window's title until the page names itself. */
  setTitle(title: string): void;
  setState(state: WindowState, on: boolean): void;
  setIcon(picture: Pixels): void;
  /** Only these parts of the window are there. */
  cutTo(strips: Strip[]): void;
  setOpacity(opacity: number): void;
  /** `minimized`: only the desktop's list of windows shows it. */
  show(options: { focus: boolean; minimized?: boolean }): void;
  hide(): void;
  minimize(): void;
  focus(): void;
  /** News of the focus may be late: the user is elsewhere by then. The window may come forward until `act` is done. */
  ifStillFocused(act: () => Promise<void>): void;
  raise(): void;
  dispose(): void;
}

export const topWindow = async (display: XDisplay, id: number, events: WindowEvents): Promise<TopWindow> => {
  const { x, root } = display;
  const atoms = await display.atoms(ATOMS);
  const states = new Set<WindowState>();
  let managed = true;
  let mapped = false;
  /** Width, height and the pixels, as the property holds them. */
  let icon: Buffer | undefined;

  const tell = (type: number, data: number[]) => x.SendClientMessage(root, id, type, 32, data);
  const writeStates = () => {
    const names = [...states].flatMap((state) => STATES[state].map((name) => atoms[name]));
    x.ChangeProperty(REPLACE, id, atoms._NET_WM_STATE, atoms.ATOM, 32, names);
  };

  const readStates = async () => {
    const data = (await display.property(id, atoms._NET_WM_STATE))?.data;
    // Hidden windows lose their states with some managers; what was set then still counts.
    if (!data || !mapped) return;
    const present = new Set(Array.from({ length: data.length >> 2 }, (_, at) => data.readUInt32LE(at * 4)));
    states.clear();
    for (const state of Object.keys(STATES) as WindowState[]) {
      if (STATES[state].every((name) => present.has(atoms[name]))) states.add(state);
    }
    events.states(states);
  };

  /** Each of our own changes will be told as well. */
  let ownIconNews = 0;
  const writeIcon = (words: Buffer) => {
    // A large icon is too long for one request.
    for (let at = 0; at < words.length; at += PIECE) {
      const piece = words.subarray(at, at + PIECE);
      x.ChangeProperty(at ? APPEND : REPLACE, id, atoms._NET_WM_ICON, atoms.CARDINAL, 32, piece);
      ownIconNews += 1;
    }
  };

  /** The browser puts its own icon there at each address. Whoever looked first whose it is would let it be seen. */
  const keepIcon = () => {
    if (ownIconNews > 0) ownIconNews -= 1;
    else if (icon) writeIcon(icon);
  };

  let title = '';
  /** Until a page has named itself the browser shows its address. */
  const keepTitle = async () => {
    const shown = (await display.property(id, atoms._NET_WM_NAME))?.data.toString() ?? '';
    if (title && ADDRESS.test(shown)) writeTitle();
  };
  const writeTitle = () =>
    x.ChangeProperty(REPLACE, id, atoms._NET_WM_NAME, atoms.UTF8_STRING, 8, Buffer.from(title));

  let isLooking = false;
  /** The number of the request that showed it last: what the server says of the time before is old news. */
  let shownAt = 0;
  /** The server only knows the window's place inside its frame, which the manager moves in several steps. */
  const findPlace = () => {
    if (isLooking) return;
    isLooking = true;
    setTimeout(() => {
      isLooking = false;
      const askedAt = x.seq_num;
      let isViewable = false;
      let size = { width: 0, height: 0 };
      // Until the frame shows the window stands where nobody sees it.
      x.GetWindowAttributes(id, (error, found) => {
        isViewable = !error && found.mapState === VIEWABLE;
        return true;
      });
      x.GetGeometry(id, (_, { width, height } = size) => {
        size = { width, height };
        return true;
      });
      x.TranslateCoordinates(id, root, 0, 0, (error, at) => {
        if (!error && isViewable && mapped && askedAt >= shownAt)
          events.moved({ x: at.destX, y: at.destY, ...size });
        return true;
      });
    }, SETTLES_MS);
  };

  let isMinimized = false;
  /** The browser, not the user, brings a minimised window back until then. */
  let browserActsUntil = 0;
  let focusedMs = FIRST_FOCUS_MS;
  const minimize = () => tell(atoms.WM_CHANGE_STATE, [ICONIC, 0, 0, 0, 0]);

  const { StructureNotify, FocusChange, PropertyChange, VisibilityChange } = x11.eventMask;
  x.ChangeWindowAttributes(id, {
    eventMask: StructureNotify! | FocusChange! | PropertyChange! | VisibilityChange!,
  });
  const dispose = display.onEvent((event) => {
    if (event.wid !== id) return;
    const isLeaving = isMinimized && Date.now() < browserActsUntil;
    // Whoever hears of the focus then brings the window back again.
    if (event.name === 'FocusIn' && !isLeaving && !BY_GRAB.includes(event.mode as number)) events.focus();
    if (event.name === 'FocusOut' && !BY_GRAB.includes(event.mode as number)) events.blur();
    if (event.name === 'UnmapNotify') {
      if (mapped && (event.seq as number) >= shownAt) isMinimized = true;
      events.away();
    }
    if (event.name === 'MapNotify') {
      // What the browser or the manager still had under way for it brings it back, empty.
      if (!mapped) withdraw(display, id);
      else if (isLeaving) minimize();
      else isMinimized = false;
    }
    if (event.name === 'ConfigureNotify' || event.name === 'VisibilityNotify') findPlace();
    if (event.name === 'PropertyNotify' && event.atom === atoms._NET_WM_STATE) void readStates();
    if (event.name === 'PropertyNotify' && event.atom === atoms._NET_WM_ICON) keepIcon();
    if (event.name === 'PropertyNotify' && event.atom === atoms._NET_WM_NAME) void keepTitle();
  });
  // A manager that was faster than the program may have it on the screen.
  withdraw(display, id);

  let wishes = 0;
  const focus = async () => {
    if (!managed) return x.SetInputFocus(id, REVERT_TO_PARENT);
    wishes += 1;
    const wish = wishes;
    // Without its time a wish counts as old: nobody is brought to another workspace for it.
    const time = await display.time();
    if (wish === wishes) tell(atoms._NET_ACTIVE_WINDOW, [FROM_PAGER, time, 0, 0, 0]);
  };

  return {
    id,
    setManaged(wanted) {
      managed = wanted;
      x.ChangeWindowAttributes(id, { overrideRedirect: wanted ? 0 : 1 });
    },
    setOwner(program, pid) {
      const name = Buffer.from(`${program.toLowerCase().replaceAll(' ', '-')}\0${program}\0`);
      x.ChangeProperty(REPLACE, id, atoms.WM_CLASS, atoms.STRING, 8, name);
      x.ChangeProperty(REPLACE, id, atoms._NET_WM_PID, atoms.CARDINAL, 32, [pid]);
    },
    setFrame(shown) {
      // Window managers look at it only when it carries its own type.
      x.ChangeProperty(REPLACE, id, atoms._MOTIF_WM_HINTS, atoms._MOTIF_WM_HINTS, 32, [
        2,
        0,
        shown ? 1 : 0,
        0,
        0,
      ]);
    },
    setParent: (parent) => x.ChangeProperty(REPLACE, id, atoms.WM_TRANSIENT_FOR, atoms.WINDOW, 32, [parent]),
    setBounds: (bounds) => x.ConfigureWindow(id, bounds),
    setLimits({ min, max }) {
      const flags = PLACED | HAS_GRAVITY | (min ? HAS_MIN : 0) | (max ? HAS_MAX : 0);
      const sizes = [min?.width, min?.height, max?.width, max?.height].map((size) => size ?? 0);
      x.ChangeProperty(REPLACE, id, atoms.WM_NORMAL_HINTS, atoms.WM_SIZE_HINTS, 32, [
        ...[flags, 0, 0, 0, 0],
        ...sizes,
        // Steps, aspect and base size: none.
        ...[0, 0, 0, 0, 0, 0, 0, 0],
        STATIC_GRAVITY,
      ]);
    },
    setTitle(wanted) {
      title = wanted;
      writeTitle();
    },
    setState(state, on) {
      if (on) states.add(state);
      else states.delete(state);
      if (!mapped) return writeStates();
      const [first = 0, second = 0] = STATES[state].map((name) => atoms[name]);
      tell(atoms._NET_WM_STATE, [on ? ON : OFF, first, second, FROM_PAGER, 0]);
    },
    setIcon(picture) {
      icon = iconWords(picture);
      writeIcon(icon);
    },
    cutTo: (strips) =>
      x.require('shape', (error, shape) => {
        if (!error) shape.Rectangles(shape.Op.Set, shape.Kind.Bounding, id, 0, 0, strips);
      }),
    setOpacity(opacity) {
      const value = Math.round(opacity * 0xffffffff);
      x.ChangeProperty(REPLACE, id, atoms._NET_WM_WINDOW_OPACITY, atoms.CARDINAL, 32, [value]);
    },
    show({ focus: wanted, minimized = false }) {
      if (!mapped) {
        writeStates();
        const hints = [INPUT_AND_STATE, 1, minimized ? ICONIC : NORMAL, 0, 0, 0, 0, 0, 0];
        x.ChangeProperty(REPLACE, id, atoms.WM_HINTS, atoms.WM_HINTS, 32, hints);
        // Time zero tells the manager to leave the focus where it is.
        if (!wanted) x.ChangeProperty(REPLACE, id, atoms._NET_WM_USER_TIME, atoms.CARDINAL, 32, [0]);
        // KWin would lead the user to the activity in which it was shown last.
        x.DeleteProperty(id, atoms._KDE_NET_WM_ACTIVITIES);
      }
      x.MapWindow(id);
      if (!mapped) shownAt = x.seq_num;
      mapped = true;
      isMinimized = minimized;
      // Some managers show it for all that the hints say.
      if (minimized) minimize();
      if (!managed) x.ConfigureWindow(id, { stackMode: 0 });
      else if (wanted) void focus();
    },
    hide() {
      wishes += 1;
      mapped = false;
      withdraw(display, id);
    },
    minimize() {
      wishes += 1;
      isMinimized = true;
      browserActsUntil = Math.max(browserActsUntil, Date.now() + MINIMIZED_MS);
      minimize();
    },
    focus: () => void focus(),
    ifStillFocused: (act) =>
      x.GetInputFocus((error, now) => {
        if (error || now.focus !== id) return true;
        browserActsUntil = Date.now() + FOCUSES_WITHIN_MS;
        void act().then(() => {
          browserActsUntil = Date.now() + focusedMs;
          focusedMs = MINIMIZED_MS;
        });
        return true;
      }),
    raise: () => x.ConfigureWindow(id, { stackMode: 0 }),
    dispose,
  };
};
