import { foreignFunctions } from '../foreignFunctions.ts';
import type { KeyDriver } from '../keySender.ts';
import { KEYS, type KeyName } from '../keys.ts';
import type { X11Display } from './x11Display.ts';
import { ensureLinuxX11Libs } from './x11Libraries.ts';
import { strokeEvents } from './x11StrokeEvents.ts';
import { x11Strokes } from './x11Strokes.ts';

/** Keys that many exchange with Caps Lock or with each other. */
const MOVABLE_KEYSYMS: Partial<Record<KeyName, number>> = {
  backspace: 0xff08,
  leftControl: 0xffe3,
  leftAlt: 0xffe9,
};
const isLetter = (key: KeyName) => key.length === 1;
/** Applications and hotkeys go by what a key means, so the layout decides which one it is; 0 for the others. */
const keysymFor = (key: KeyName): number => (isLetter(key) ? key.charCodeAt(0) : (MOVABLE_KEYSYMS[key] ?? 0));

/** In the main block a hook code is the X11 keycode less 8. */
const HOOK_CODE_OFFSET = 8;
const MAIN_KEYCODES = { first: 9, last: 66 };
const GROUPS = 4;

const CORE_KEYBOARD = 0x100;

const bind = (strokes: X11Display) => {
  const { display, xlib } = strokes;
  const events = strokeEvents(strokes);
  let seen = events.otherEvents;
  const xtst = foreignFunctions().load('libXtst.so.6');
  const fakeKey = xtst.func(
    'int XTestFakeKeyEvent(void *display, unsigned int keycode, int press, unsigned long delay)',
  );
  const flush = xlib.func('int XFlush(void *display)');
  const keysymOf = xlib.func(
    'unsigned long XkbKeycodeToKeysym(void *display, uint8_t keycode, int group, int level)',
  );
  const getState = xlib.func('int XkbGetState(void *display, unsigned int device, void *state)');
  const state = Buffer.alloc(32);

  return {
    key(keycode: number, press: boolean) {
      events.noteOwn(keycode, press);
      fakeKey(display, keycode, press ? 1 : 0, 0);
    },
    flush: () => flush(display),
    /** Xlib learns of a new layout only from events that are read; answers whether there were any. */
    readEvents() {
      events.read();
      const changed = events.otherEvents !== seen;
      seen = events.otherEvents;
      return changed;
    },
    activeGroup() {
      getState(display, CORE_KEYBOARD, state);
      return state[0] ?? 0;
    },
    keysymOf: (keycode: number, group: number) => Number(keysymOf(display, keycode, group, 0)),
  };
};

/** The keycode that has this meaning in the active group, else in another one: applications look there too. */
const findKey = (keysym: number, group: number, keysymOf: (keycode: number, group: number) => number) => {
  const groups = [group, ...Array.from({ length: GROUPS }, (_, index) => index).filter((it) => it !== group)];
  for (const candidate of groups) {
    for (let keycode = MAIN_KEYCODES.first; keycode <= MAIN_KEYCODES.last; keycode += 1) {
      if (keysymOf(keycode, candidate) === keysym) return keycode;
    }
  }
  return null;
};

export const x11KeyDriver = (): KeyDriver => {
  let bound: ReturnType<typeof bind> | null | undefined;
  const library = () => {
    if (bound === undefined) {
      bound = null;
      ensureLinuxX11Libs();
    }
    const strokes = x11Strokes();
    if (strokes) bound ??= bind(strokes);
    return bound;
  };

  const found = new Map<string, number | null>();
  /** Null for a letter that no key types. */
  const findKeycode = (key: KeyName): number | null => {
    const keysym = keysymFor(key);
    const x11 = library();
    if (!keysym || !x11) return KEYS[key].x11;
    if (x11.readEvents()) found.clear();
    const group = isLetter(key) ? x11.activeGroup() : 0;
    const cached = found.get(`${group}${key}`);
    if (cached !== undefined) return cached;
    const keycode = findKey(keysym, group, x11.keysymOf);
    found.set(`${group}${key}`, keycode);
    return keycode;
  };
  const keycodeOf = (key: KeyName) => findKeycode(key) ?? KEYS[key].x11;

  return {
    isAvailable() {
      try {
        return library() !== null;
      } catch {
        return false;
      }
    },
    hasKey: (key) => findKeycode(key) !== null,
    hookCode: (key) => (keysymFor(key) ? keycodeOf(key) - HOOK_CODE_OFFSET : KEYS[key].hook),
    send(strokes) {
      const x11 = library();
      if (!x11) throw new Error('no X server to send keys to');
      // The keycodes first: a question in between would split the strokes.
      const events = strokes.map(({ key, pressed }) => [keycodeOf(key), pressed] as const);
      for (const [keycode, pressed] of events) x11.key(keycode, pressed);
      x11.flush();
    },
  };
};
