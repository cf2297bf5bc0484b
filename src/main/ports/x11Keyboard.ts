import { logger } from '../log.ts';
import { foreignFunctions } from './foreignFunctions.ts';
import { openX11Display, type X11Display } from './x11Display.ts';

const log = logger('layoutDecoder');

export interface X11KeyboardState {
  /** Which of the configured layouts is active, from 0 on. */
  group: number;
  /** Bits of the modifiers whose keys are held, and of those that are locked, such as Caps Lock. */
  heldModifiers: number;
  lockedModifiers: number;
}

/** The X server's keyboard. */
export interface X11Keyboard {
  /** What other programs or the user changed since the last call; costs next to nothing when that is nothing. */
  readChanges(): { keys: boolean; state: boolean };
  state(): X11KeyboardState;
  /** 0 where the key has none. */
  keysymOf(keycode: number, group: number, level: number): number;
  /** Rules, model, layouts, variants and options as the keyboard was set up; null when nobody wrote them down. */
  rulesNames(): string[] | null;
  /** One bit for each keycode: held or not. */
  heldKeys(): Uint8Array;
}

const CORE_KEYBOARD = 0x100;
const NEW_KEYBOARD = { type: 0, mask: 1 };
const MAP = { type: 1, mask: 2 };
const STATE = { type: 2, mask: 4 };
/** Shift and its like change with every other key, and are asked for where they matter. */
const GROUP_AND_LOCKS = (1 << 4) | (1 << 3);
const MAPPING_EVENT = 34;
const STRING = 31;

const bind = ({ display, xlib }: X11Display): X11Keyboard => {
  const { decode } = foreignFunctions();
  const pending = xlib.func('int XPending(void *display)');
  const nextEvent = xlib.func('int XNextEvent(void *display, void *event)');
  const refreshMapping = xlib.func('int XRefreshKeyboardMapping(void *event)');
  const selectXkb = xlib.func(
    'int XkbSelectEvents(void *display, unsigned int device, unsigned long affected, unsigned long wanted)',
  );
  const selectXkbDetails = xlib.func(
    'int XkbSelectEventDetails(void *display, unsigned int device, unsigned int event, unsigned long affected, unsigned long wanted)',
  );
  const getState = xlib.func('int XkbGetState(void *display, unsigned int device, void *state)');
  const keysymOf = xlib.func(
    'unsigned long XkbKeycodeToKeysym(void *display, uint8_t keycode, int group, int level)',
  );
  const queryKeymap = xlib.func('int XQueryKeymap(void *display, void *keys)');
  const internAtom = xlib.func(
    'unsigned long XInternAtom(void *display, const char *name, int onlyIfExists)',
  );
  const getProperty = xlib.func(
    'int XGetWindowProperty(void *display, unsigned long window, unsigned long property, long offset, long length, int remove, unsigned long type, void *actualType, void *format, void *items, void *bytesAfter, void *data)',
  );
  const free = xlib.func('int XFree(void *data)');
  const rootWindow = xlib.func('unsigned long XDefaultRootWindow(void *display)');

  const root = Number(rootWindow(display));
  const event = Buffer.alloc(192);
  const state = Buffer.alloc(32);
  const held = Buffer.alloc(32);
  const answer = Array.from({ length: 5 }, () => Buffer.alloc(8)) as [Buffer, Buffer, Buffer, Buffer, Buffer];
  let rulesAtom = 0;

  selectXkb(display, CORE_KEYBOARD, NEW_KEYBOARD.mask | MAP.mask, NEW_KEYBOARD.mask | MAP.mask);
  selectXkbDetails(display, CORE_KEYBOARD, STATE.type, GROUP_AND_LOCKS, GROUP_AND_LOCKS);

  const unchanged = { keys: false, state: false };

  return {
    readChanges() {
      if (pending(display) === 0) return unchanged;
      const changes = { keys: false, state: false };
      do {
        nextEvent(display, event);
        const type = event.readInt32LE(0);
        if (type !== MAPPING_EVENT && event.readInt32LE(40) === STATE.type) {
          changes.state = true;
        } else {
          refreshMapping(event);
          changes.keys = true;
        }
      } while (pending(display) > 0);
      return changes;
    },
    state() {
      getState(display, CORE_KEYBOARD, state);
      return { group: state[0]!, heldModifiers: state[7]!, lockedModifiers: state[9]! };
    },
    keysymOf: (keycode, group, level) => Number(keysymOf(display, keycode, group, level)),
    rulesNames() {
      rulesAtom ||= Number(internAtom(display, '_XKB_RULES_NAMES', 1));
      if (!rulesAtom) return null;
      const [type, format, items, rest, data] = answer;
      if (getProperty(display, root, rulesAtom, 0, 1024, 0, STRING, type, format, items, rest, data) !== 0) {
        return null;
      }
      const address = data.readBigUInt64LE();
      if (!address) return null;
      try {
        const length = Number(items.readBigUInt64LE());
        if (length === 0) return null;
        const bytes = decode(address, 'uint8_t', length) as Uint8Array;
        return Buffer.from(bytes).toString('latin1').split('\0');
      } finally {
        free(address);
      }
    },
    heldKeys() {
      queryKeymap(display, held);
      return held;
    },
  };
};

/** Null without an X server. The connection is its own, since it hears of changes there. */
export const openX11Keyboard = (): X11Keyboard | null => {
  try {
    const connection = openX11Display();
    return connection && bind(connection);
  } catch (error) {
    log.warn('the keyboard layout is out of reach:', error);
    return null;
  }
};
