import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';
import { openX11Display, type X11Display } from './x11Display.ts';
import { ATOM, x11Properties } from './x11Properties.ts';
import { isAlone } from './x11Strokes.ts';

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

const bind = (connection: X11Display): X11Keyboard => {
  const { display, xlib } = connection;
  const { decode } = foreignFunctions();
  const properties = x11Properties(connection);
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
  const rootWindow = xlib.func('unsigned long XDefaultRootWindow(void *display)');

  const root = Number(rootWindow(display));
  const event = Buffer.alloc(192);
  const state = Buffer.alloc(32);
  const held = Buffer.alloc(32);

  selectXkb(display, CORE_KEYBOARD, NEW_KEYBOARD.mask | MAP.mask, NEW_KEYBOARD.mask | MAP.mask);
  selectXkbDetails(display, CORE_KEYBOARD, STATE.type, GROUP_AND_LOCKS, GROUP_AND_LOCKS);

  const unchanged = { keys: false, state: false };

  return {
    readChanges() {
      if (isAlone() || pending(display) === 0) return unchanged;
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
    rulesNames: () =>
      properties.read(root, '_XKB_RULES_NAMES', ATOM.string, 1024, (data, length) =>
        Buffer.from(decode(data, 'uint8_t', length) as Uint8Array)
          .toString('latin1')
          .split('\0'),
      ),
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
