import { logger } from '../../log.ts';
import type { ForegroundWindowRef } from '../foregroundWindow.ts';
import { foreignFunctions } from '../foreignFunctions.ts';
import type { CountedKeyPresses, KeyPresses } from '../keyPresses.ts';
import type { X11Display } from './x11Display.ts';
import { strokeEvents } from './x11StrokeEvents.ts';
import { x11Strokes } from './x11Strokes.ts';

const log = logger('x11KeyPresses');

const ALL_MASTER_DEVICES = 1;
const RAW_KEY_PRESS = 13;

/** Who listens on the one connection: the last to stop ends it. */
const listening = new Set<object>();

/** Presses in one window can be counted for one of those who listen. */
export type X11KeyPresses = KeyPresses & CountedKeyPresses;

const idOf = (target: ForegroundWindowRef | null) =>
  typeof target === 'object' && target !== null ? target.x11 : null;

const bind = (strokes: X11Display): X11KeyPresses => {
  const { display, xlib } = strokes;
  const events = strokeEvents(strokes);
  const { load, address } = foreignFunctions();
  const xinput = load('libXi.so.6');
  const queryVersion = xinput.func('int XIQueryVersion(void *display, void *major, void *minor)');
  const selectEvents = xinput.func(
    'int XISelectEvents(void *display, unsigned long window, void *masks, int count)',
  );
  const sync = xlib.func('int XSync(void *display, int discard)');
  const flush = xlib.func('int XFlush(void *display)');
  const root = Number(xlib.func('unsigned long XDefaultRootWindow(void *display)')(display));

  const [major, minor] = [Buffer.alloc(4), Buffer.alloc(4)];
  major.writeInt32LE(2);
  minor.writeInt32LE(2);
  if (queryVersion(display, major, minor) !== 0) throw new Error('the X server has no XInput 2');

  const wanted = Buffer.alloc(4);
  const mask = Buffer.alloc(16);
  mask.writeInt32LE(ALL_MASTER_DEVICES, 0);
  mask.writeInt32LE(wanted.length, 4);
  mask.writeBigUInt64LE(BigInt(address(wanted)), 8);
  const select = (kinds: number) => {
    wanted.writeInt32LE(kinds);
    selectEvents(display, root, mask, 1);
  };

  const listener = {};
  const listen = () => {
    // The server would answer nothing as long as keys are held.
    x11Strokes();
    listening.add(listener);
    select(1 << RAW_KEY_PRESS);
    sync(display, 0);
  };
  return {
    listen() {
      events.read();
      events.latestPress = 0;
      listen();
    },
    countIn(target) {
      events.countIn(idOf(target));
      listen();
    },
    stop() {
      listening.delete(listener);
      if (listening.size > 0) return;
      select(0);
      flush(display);
    },
    latest() {
      events.read();
      return events.latestPress;
    },
    count() {
      events.read();
      return events.presses;
    },
  };
};

const open = (): X11KeyPresses | null => {
  try {
    const strokes = x11Strokes();
    return strokes && bind(strokes);
  } catch (error) {
    log.info('keys are known from the hook alone:', error);
    return null;
  }
};

/**
 * On the connection of the strokes: with the server's answer to the last question before a paste all keys are known
 * that came before it. Opened on first use; there are no presses where the X server or its library
 * can't tell.
 */
export const x11KeyPresses = (): X11KeyPresses => {
  let bound: X11KeyPresses | null | undefined;
  const presses = () => {
    if (bound === undefined) bound = open();
    return bound;
  };
  return {
    listen: () => presses()?.listen(),
    countIn: (target) => presses()?.countIn(target),
    stop: () => presses()?.stop(),
    latest: () => presses()?.latest() ?? 0,
    count: () => presses()?.count() ?? 0,
  };
};
