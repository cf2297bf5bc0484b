import { foreignFunctions } from './foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';

const GENERIC_EVENT = 35;
/** Where Xlib's records hold what is needed here. */
const EVENT_DATA = 48;
const TIME_IN_DATA = 40;

/** What the server has told on the strokes' connection, for all who ask. */
export interface StrokeEvents {
  /** Takes in what has come, without a question to the server. */
  read(): void;
  /** The time of the latest key press; 0 as long as there was none. */
  latestPress: number;
  /** How many key presses there were since the connection was opened. */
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
  const event = Buffer.alloc(192);
  const events: StrokeEvents = {
    latestPress: 0,
    presses: 0,
    otherEvents: 0,
    read() {
      while (pending(display) > 0) {
        nextEvent(display, event);
        if (event.readInt32LE(0) !== GENERIC_EVENT) {
          events.otherEvents += 1;
          continue;
        }
        if (!getData(display, event)) continue;
        const time = decode(event.readBigUInt64LE(EVENT_DATA) + BigInt(TIME_IN_DATA), 'unsigned long');
        events.latestPress = Number(time);
        events.presses += 1;
        freeData(display, event);
      }
    },
  };
  shared = events;
  return events;
};
