import { foreignFunctions } from '../foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';

const [FOCUS_IN, FOCUS_OUT, GENERIC_EVENT] = [9, 10, 35];
const FOCUS_CHANGE = 1 << 21;
/** Where Xlib's records hold what is needed here. */
const EVENT_DATA = 48;
const TIME_IN_DATA = 40;
const FOCUS = { window: 32, mode: 40, detail: 44 };
/** A menu or a hotkey takes the keys for a moment, and the focus stays where it is. */
const BY_GRAB = new Set([1, 2]);
/** The focus goes from the window to a part of it, or follows the pointer: it isn't lost. */
const NOT_AWAY = new Set([2, 5]);

/** What the server has told on the strokes' connection, for all who ask. */
export interface StrokeEvents {
  /** Takes in what has come, without a question to the server. */
  read(): void;
  /** The time of the latest key press; 0 as long as there was none. */
  latestPress: number;
  /** Presses count from 0 on, and only while this window or a part of it has the keyboard; anywhere for null. */
  countIn(window: number | null): void;
  presses: number;
  /** Grows with every event of another kind, all of which tell of new key maps. */
  otherEvents: number;
}

let shared: StrokeEvents | undefined;

export const strokeEvents = ({ display, xlib }: X11Display): StrokeEvents => {
  if (shared) return shared;
  const { decode } = foreignFunctions();
  const pending = xlib.func('int XPending(void *display)');
  const nextEvent = xlib.func('int XNextEvent(void *display, void *event)');
  const getData = xlib.func('int XGetEventData(void *display, void *event)');
  const freeData = xlib.func('void XFreeEventData(void *display, void *event)');
  const selectInput = xlib.func('int XSelectInput(void *display, unsigned long window, long mask)');
  const event = Buffer.alloc(192);
  let counted: number | null = null;
  let hasKeyboard = true;

  const followFocus = (type: number) => {
    if (Number(event.readBigUInt64LE(FOCUS.window)) !== counted) return;
    if (BY_GRAB.has(event.readInt32LE(FOCUS.mode)) || NOT_AWAY.has(event.readInt32LE(FOCUS.detail))) return;
    hasKeyboard = type === FOCUS_IN;
  };

  const events: StrokeEvents = {
    latestPress: 0,
    presses: 0,
    otherEvents: 0,
    countIn(window) {
      events.read();
      if (counted !== null && counted !== window) selectInput(display, counted, 0);
      if (window !== null) selectInput(display, window, FOCUS_CHANGE);
      counted = window;
      hasKeyboard = true;
      events.presses = 0;
    },
    read() {
      while (pending(display) > 0) {
        nextEvent(display, event);
        const type = event.readInt32LE(0);
        if (type === FOCUS_IN || type === FOCUS_OUT) {
          followFocus(type);
          continue;
        }
        if (type !== GENERIC_EVENT) {
          events.otherEvents += 1;
          continue;
        }
        if (!getData(display, event)) continue;
        const time = decode(event.readBigUInt64LE(EVENT_DATA) + BigInt(TIME_IN_DATA), 'unsigned long');
        events.latestPress = Number(time);
        if (hasKeyboard) events.presses += 1;
        freeData(display, event);
      }
    },
  };
  shared = events;
  return events;
};
