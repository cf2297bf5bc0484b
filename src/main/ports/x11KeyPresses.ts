import { logger } from '../log.ts';
import { foreignFunctions } from './foreignFunctions.ts';
import type { KeyPresses } from './keyPresses.ts';
import { openX11Display, type X11Display } from './x11Display.ts';

const log = logger('x11KeyPresses');

const ALL_MASTER_DEVICES = 1;
const RAW_KEY_PRESS = 13;
const GENERIC_EVENT = 35;
/** Where Xlib's records hold what is needed here. */
const EVENT_DATA = 48;
const TIME_IN_DATA = 40;

const bind = ({ display, xlib }: X11Display): KeyPresses => {
  const { load, address, decode } = foreignFunctions();
  const xinput = load('libXi.so.6');
  const queryVersion = xinput.func('int XIQueryVersion(void *display, void *major, void *minor)');
  const selectEvents = xinput.func(
    'int XISelectEvents(void *display, unsigned long window, void *masks, int count)',
  );
  const pending = xlib.func('int XPending(void *display)');
  const nextEvent = xlib.func('int XNextEvent(void *display, void *event)');
  const getData = xlib.func('int XGetEventData(void *display, void *event)');
  const freeData = xlib.func('void XFreeEventData(void *display, void *event)');
  const sync = xlib.func('int XSync(void *display, int discard)');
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
  const select = (events: number) => {
    wanted.writeInt32LE(events);
    selectEvents(display, root, mask, 1);
    // The keys that follow go through another connection.
    sync(display, 0);
  };

  const event = Buffer.alloc(192);
  let latest = 0;
  const readEvents = () => {
    while (pending(display) > 0) {
      nextEvent(display, event);
      if (event.readInt32LE(0) !== GENERIC_EVENT || !getData(display, event)) continue;
      latest = Number(decode(event.readBigUInt64LE(EVENT_DATA) + BigInt(TIME_IN_DATA), 'unsigned long'));
      freeData(display, event);
    }
  };

  return {
    listen() {
      readEvents();
      latest = 0;
      select(1 << RAW_KEY_PRESS);
    },
    stop: () => select(0),
    // Without a question to the server: it may be held by the program's own other connection.
    latest() {
      readEvents();
      return latest;
    },
  };
};

const open = (): KeyPresses | null => {
  try {
    const connection = openX11Display();
    return connection && bind(connection);
  } catch (error) {
    log.info('keys are known from the hook alone:', error);
    return null;
  }
};

/** Opened on first use; there are no presses where the X server or its library can't tell. */
export const x11KeyPresses = (): KeyPresses => {
  let bound: KeyPresses | null | undefined;
  const presses = () => {
    if (bound === undefined) bound = open();
    return bound;
  };
  return {
    listen: () => presses()?.listen(),
    stop: () => presses()?.stop(),
    latest: () => presses()?.latest() ?? 0,
  };
};
