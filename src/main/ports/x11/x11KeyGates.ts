import { spawn } from 'node:child_process';
import { waitUntil } from '#shared/waitUntil.ts';
import { logger } from '../../log.ts';
import type { KeyGates, KeyRun } from '../keyGates.ts';
import { KEYS } from '../keys.ts';
import { openX11Display, sharedX11Display, type X11Display } from './x11Display.ts';
import { isX11KeyboardGrabbed, noteOwnGrab } from './x11KeyboardGrab.ts';
import { x11SyncWaits } from './x11SyncWaits.ts';

const log = logger('x11KeyGates');

/** The server lets everything go by itself then, also when the program hangs. Each step takes its time. */
const LONGEST_MS = 1000;
const LONGER_A_GATE_MS = 300;
/** To take the other steps back before that. */
const LATE_BEFORE_MS = 150;
const TRIED_WITHIN_MS = 200;

const KEY = KEYS.gate.x11;
const GROUPS = 4;
const ANY_MODIFIER = 1 << 15;
const [SYNCHRONOUS, ASYNCHRONOUS] = [0, 1];
const ASYNC_KEYBOARD = 3;
const CURRENT_TIME = 0;
const REVERT_TO_PARENT = 2;
const INPUT_ONLY = 2;
/** The keys that go there must not be handed on to the window around it. */
const ATTRIBUTES = { overrideRedirect: 1 << 9, events: 1 << 11, keys: 3 };
/** For one key alone: a held one must not come again and again. */
const REPEAT = { mask: (1 << 6) | (1 << 7), off: 0 };

/**
 * The server forgets what it was told as soon as the connection ends, and would press the steps that are left. While
 * this child has it too, a program that is killed leaves them to reach nobody: it ends a moment after the program.
 */
const OUTLIVES = 'cat >/dev/null; sleep 1';

const shareConnection = ({ display, xlib }: X11Display) => {
  const connection = Number(xlib.func('int XConnectionNumber(void *display)')(display));
  const child = spawn('sh', ['-c', OUTLIVES], {
    stdio: ['pipe', 'ignore', 'ignore', connection],
    detached: true,
  });
  child.once('error', (error) => log.info('nothing outlives the program:', error));
  child.unref();
  (child.stdin as unknown as { unref(): void }).unref();
};

const bind = (keeper: X11Display, other: X11Display): KeyGates | null => {
  const { display, xlib } = keeper;
  const waits = x11SyncWaits(keeper, other);
  waits.comeFirst();
  const keysymOf = xlib.func(
    'unsigned long XkbKeycodeToKeysym(void *display, uint8_t keycode, int group, int level)',
  );
  const grabKey = xlib.func(
    'int XGrabKey(void *display, int keycode, unsigned int modifiers, unsigned long window, int ownerEvents, int pointerMode, int keyboardMode)',
  );
  const ungrabKey = xlib.func(
    'int XUngrabKey(void *display, int keycode, unsigned int modifiers, unsigned long window)',
  );
  const allowEvents = xlib.func('int XAllowEvents(void *display, int mode, unsigned long time)');
  const changeKeyboard = xlib.func(
    'int XChangeKeyboardControl(void *display, unsigned long mask, void *values)',
  );
  const pending = xlib.func('int XPending(void *display)');
  const sync = xlib.func('int XSync(void *display, int discard)');
  const flush = xlib.func('int XFlush(void *display)');
  const getInputFocus = xlib.func('int XGetInputFocus(void *display, void *window, void *revertTo)');
  const setInputFocus = xlib.func(
    'int XSetInputFocus(void *display, unsigned long window, int revertTo, unsigned long time)',
  );
  const createWindow = xlib.func(
    'unsigned long XCreateWindow(void *display, unsigned long parent, int x, int y, unsigned int width, unsigned int height, unsigned int border, int depth, unsigned int kind, void *visual, unsigned long mask, void *attributes)',
  );
  const mapWindow = xlib.func('int XMapWindow(void *display, unsigned long window)');
  const reparent = xlib.func(
    'int XReparentWindow(void *display, unsigned long window, unsigned long parent, int x, int y)',
  );
  const destroyWindow = xlib.func('int XDestroyWindow(void *display, unsigned long window)');
  const root = Number(xlib.func('unsigned long XDefaultRootWindow(void *display)')(display));

  const hasMeaning = Array.from({ length: GROUPS }, (_, group) => Number(keysymOf(display, KEY, group, 0)));
  if (hasMeaning.some(Boolean)) return null;
  shareConnection(keeper);

  const attributes = Buffer.alloc(112);
  attributes.writeBigInt64LE(BigInt(ATTRIBUTES.keys), 72);
  attributes.writeInt32LE(1, 88);
  const drain = (parent: number) =>
    Number(
      createWindow(
        display,
        parent,
        -9,
        -9,
        1,
        1,
        0,
        0,
        INPUT_ONLY,
        null,
        ATTRIBUTES.overrideRedirect | ATTRIBUTES.events,
        attributes,
      ),
    );
  const [a, b] = [Buffer.alloc(8), Buffer.alloc(8)];
  const focused = () => {
    getInputFocus(other.display, a, b);
    const window = Number(a.readBigUInt64LE());
    return window > 1 ? window : root;
  };
  const repeat = Buffer.alloc(32);
  repeat.writeInt32LE(KEY, 24);
  repeat.writeInt32LE(REPEAT.off, 28);

  let passed = 0;
  const prepare = (gates: number): KeyRun | null => {
    if (isX11KeyboardGrabbed()) return null;
    const first = passed + 1;
    const last = passed + gates;
    passed = last;
    const began = performance.now();
    const longestMs = LONGEST_MS + gates * LONGER_A_GATE_MS;
    const isInTime = () => performance.now() - began < longestMs;
    const focus = focused();
    // One a gate: while it exists, that gate is shut, and what comes behind it goes there instead of anywhere else.
    const drains = Array.from({ length: gates }, () => drain(focus));
    // For a window that comes to the front meanwhile.
    const spare = drain(root);
    for (const window of drains) mapWindow(display, window);
    changeKeyboard(display, REPEAT.mask, repeat);
    grabKey(display, KEY, ANY_MODIFIER, root, 0, ASYNCHRONOUS, SYNCHRONOUS);
    const end = waits.timeIn(longestMs);
    sync(display, 1);

    const takeDown = () => {
      for (const window of [...drains, spare]) destroyWindow(display, window);
      ungrabKey(display, KEY, ANY_MODIFIER, root);
    };

    return {
      arm() {
        noteOwnGrab(longestMs);
        for (const [at, window] of drains.entries()) {
          waits.untilTime(first + at, end);
          setInputFocus(display, window, REVERT_TO_PARENT, CURRENT_TIME);
          setInputFocus(display, spare, REVERT_TO_PARENT, CURRENT_TIME);
          if (first + at === last) takeDown();
          allowEvents(display, ASYNC_KEYBOARD, CURRENT_TIME);
        }
        flush(display);
      },
      cancel() {
        takeDown();
        flush(display);
      },
      open(gate) {
        if (!isInTime()) return false;
        destroyWindow(other.display, drains[gate]!);
        waits.reach(first + gate);
        if (first + gate === last) noteOwnGrab(0);
        return true;
      },
      drop() {
        const now = focused();
        if (now !== focus) {
          reparent(other.display, spare, now, -9, -9);
          mapWindow(other.display, spare);
        }
        waits.reach(last);
        noteOwnGrab(0);
        return isInTime();
      },
      isLate: () => performance.now() - began >= longestMs - LATE_BEFORE_MS,
      isShut: () => pending(display) > 0,
    };
  };

  return {
    prepare,
    async works(press) {
      const run = prepare(1);
      if (!run) return false;
      run.arm();
      press();
      const isHeard = await waitUntil(run.isShut, 1, TRIED_WITHIN_MS);
      run.open(0);
      return isHeard;
    },
  };
};

let bound: KeyGates | null | undefined;

/** Null where the server or the keyboard lacks what it takes. */
export const x11KeyGates = (): KeyGates | null => {
  if (bound !== undefined) return bound;
  bound = null;
  try {
    const [keeper, other] = [openX11Display(), sharedX11Display()];
    if (keeper && other) bound = bind(keeper, other);
  } catch (error) {
    log.info('the steps of a snippet go one by one:', error);
  }
  return bound;
};
