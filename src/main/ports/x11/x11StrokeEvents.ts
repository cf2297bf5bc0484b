import { foreignFunctions } from '../foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';
import { x11Properties } from './x11Properties.ts';

const [FOCUS_IN, FOCUS_OUT, PROPERTY_NOTIFY, GENERIC_EVENT] = [9, 10, 28, 35];
const FOCUS_CHANGE = 1 << 21;
const PROPERTY_CHANGE = 1 << 22;
const CORE_KEYBOARD = 0x100;
const KEYBOARD_STATE = { type: 2, group: 1 << 4 };
const MAPPING_EVENT = 34;
const ALL_MASTER_DEVICES = 1;
export const RAW_KEY_PRESS = 13;
export const RAW_KEY_RELEASE = 14;
export const RAW_BUTTON_PRESS = 15;
/** Where Xlib's records hold what is needed here. */
const SERIAL = 8;
const EVENT_DATA = 48;
const EVENT_KIND = 36;
const IN_DATA = { time: 40n, keycode: 56n };
const FOCUS = { window: 32, mode: 40, detail: 44 };
const PROPERTY = 40;
const CHANGES = ['_NET_ACTIVE_WINDOW', '_XKB_RULES_NAMES'];
const KEYBOARD_EVENT_KIND = 40;
/** A menu or a hotkey takes the keys for a moment, and the focus stays where it is. */
const BY_GRAB = new Set([1, 2]);
/** From the window to a part of it, or because the pointer is there. */
const NOT_AWAY = new Set([2, 5]);
/** Of the program's own keys, those that may still be on their way back. */
const MOST_OWN = 512;

export interface RawKey {
  keycode: number;
  pressed: boolean;
  /** In milliseconds on the server's clock. */
  time: number;
  /** The program has sent it. */
  isOwn: boolean;
}

/** What the server has told on the strokes' connection, for all who ask. */
export interface StrokeEvents {
  /** Takes in what has come, without a question to the server. */
  read(): void;
  /** The time of the latest key press; 0 as long as there was none. */
  latestPress: number;
  /** Grows with every event of another kind, all of which tell of new key maps. */
  otherEvents: number;
  /** Keys are told of as long as somebody listens. Throws where the server can't tell. */
  listen(who: object, kinds: number): void;
  stop(who: object): void;
  /** Right before the program sends a key. */
  noteOwn(keycode: number, pressed: boolean): void;
  /** Each key that is read. */
  hearKey(key: RawKey): void;
  /** A button of the mouse; the wheel counts as some. */
  hearButton(button: number, time: number): void;
  /** The desktop has another active window, or another keyboard layout. */
  hearChange(): void;
  followDesktop(follows: boolean): void;
  /** From now on `hasKeyboard` follows the focus of this window; it stays true for null. */
  follow(window: number | null, hasKeyboard: boolean): void;
  hasKeyboard: boolean;
}

let shared: StrokeEvents | undefined;

export const strokeEvents = ({ display, xlib }: X11Display): StrokeEvents => {
  if (shared) return shared;
  const { decode, load, address } = foreignFunctions();
  const pending = xlib.func('int XPending(void *display)');
  const nextEvent = xlib.func('int XNextEvent(void *display, void *event)');
  const nextRequest = xlib.func('unsigned long XNextRequest(void *display)');
  const getData = xlib.func('int XGetEventData(void *display, void *event)');
  const freeData = xlib.func('void XFreeEventData(void *display, void *event)');
  const selectInput = xlib.func('int XSelectInput(void *display, unsigned long window, long mask)');
  const selectXkb = xlib.func(
    'int XkbSelectEventDetails(void *display, unsigned int device, unsigned int event, unsigned long affected, unsigned long wanted)',
  );
  const changes = CHANGES.map(x11Properties({ display, xlib }).madeAtom);
  const flush = xlib.func('int XFlush(void *display)');
  const root = Number(xlib.func('unsigned long XDefaultRootWindow(void *display)')(display));
  const event = Buffer.alloc(192);
  let followed: number | null = null;

  const bindSelect = () => {
    const xinput = load('libXi.so.6');
    const queryVersion = xinput.func('int XIQueryVersion(void *display, void *major, void *minor)');
    const selectEvents = xinput.func(
      'int XISelectEvents(void *display, unsigned long window, void *masks, int count)',
    );
    const [major, minor] = [Buffer.alloc(4), Buffer.alloc(4)];
    major.writeInt32LE(2);
    minor.writeInt32LE(2);
    if (queryVersion(display, major, minor) !== 0) throw new Error('the X server has no XInput 2');
    const wanted = Buffer.alloc(4);
    const mask = Buffer.alloc(16);
    mask.writeInt32LE(ALL_MASTER_DEVICES, 0);
    mask.writeInt32LE(wanted.length, 4);
    mask.writeBigUInt64LE(BigInt(address(wanted)), 8);
    return (kinds: number) => {
      wanted.writeInt32LE(kinds);
      selectEvents(display, root, mask, 1);
    };
  };
  let select: ((kinds: number) => void) | undefined;
  const listeners = new Map<object, number>();
  let selected = 0;
  const selectForAll = () => {
    const kinds = [...listeners.values()].reduce((all, one) => all | one, 0);
    if (kinds === selected) return;
    select ??= bindSelect();
    select(kinds);
    selected = kinds;
    own = [];
  };

  let own: { keycode: number; pressed: boolean; request: number }[] = [];
  const isOwn = (keycode: number, pressed: boolean) => {
    const latest = Number(event.readBigUInt64LE(SERIAL));
    const at = own.findIndex(
      (it) => it.keycode === keycode && it.pressed === pressed && it.request <= latest,
    );
    // They come back in order, but for those that the server left out: a key that was down already.
    if (at >= 0) own.splice(0, at + 1);
    return at >= 0;
  };

  const followFocus = (type: number) => {
    if (Number(event.readBigUInt64LE(FOCUS.window)) !== followed) return;
    if (BY_GRAB.has(event.readInt32LE(FOCUS.mode)) || NOT_AWAY.has(event.readInt32LE(FOCUS.detail))) return;
    events.hasKeyboard = type === FOCUS_IN;
  };

  /** Answers whether it was that. */
  const readProperty = (type: number) => {
    if (type !== PROPERTY_NOTIFY) return false;
    if (changes.includes(Number(event.readBigUInt64LE(PROPERTY)))) events.hearChange();
    return true;
  };

  const readKey = () => {
    const data = event.readBigUInt64LE(EVENT_DATA);
    const kind = event.readInt32LE(EVENT_KIND);
    const pressed = kind === RAW_KEY_PRESS;
    const keycode = Number(decode(data + IN_DATA.keycode, 'int'));
    const time = Number(decode(data + IN_DATA.time, 'unsigned long'));
    if (kind === RAW_BUTTON_PRESS) {
      events.hearButton(keycode, time);
      return;
    }
    if (pressed) events.latestPress = time;
    events.hearKey({ keycode, pressed, time, isOwn: isOwn(keycode, pressed) });
  };

  const events: StrokeEvents = {
    latestPress: 0,
    otherEvents: 0,
    hasKeyboard: true,
    hearKey() {},
    hearButton() {},
    hearChange() {},
    followDesktop(follows) {
      selectInput(display, root, follows ? PROPERTY_CHANGE : 0);
      const { type, group } = KEYBOARD_STATE;
      selectXkb(display, CORE_KEYBOARD, type, group, follows ? group : 0);
      flush(display);
    },
    listen(who, kinds) {
      listeners.set(who, kinds);
      selectForAll();
    },
    stop(who) {
      listeners.delete(who);
      selectForAll();
      flush(display);
    },
    noteOwn(keycode, pressed) {
      if (selected === 0) return;
      own.push({ keycode, pressed, request: Number(nextRequest(display)) });
      if (own.length > MOST_OWN) own.shift();
    },
    follow(window, hasKeyboard) {
      events.read();
      if (followed !== null && followed !== window) selectInput(display, followed, 0);
      if (window !== null) selectInput(display, window, FOCUS_CHANGE);
      followed = window;
      events.hasKeyboard = window === null || hasKeyboard;
    },
    read() {
      while (pending(display) > 0) {
        nextEvent(display, event);
        const type = event.readInt32LE(0);
        if (type === FOCUS_IN || type === FOCUS_OUT) {
          followFocus(type);
          continue;
        }
        if (readProperty(type)) continue;
        if (type !== GENERIC_EVENT) {
          if (type !== MAPPING_EVENT && event.readInt32LE(KEYBOARD_EVENT_KIND) === KEYBOARD_STATE.type)
            events.hearChange();
          events.otherEvents += 1;
          continue;
        }
        if (!getData(display, event)) continue;
        readKey();
        freeData(display, event);
      }
    },
  };
  shared = events;
  return events;
};
