import { foreignFunctions } from '#main/ports/foreignFunctions.ts';
import type { Display } from './display.ts';

const KEY_PRESS = 2;
const ASYNCHRONOUS = 1;

/** Takes the keyboard to itself, as screen lockers do. */
export const grabKeyboard = ({ name }: Display) => {
  const xlib = foreignFunctions().load('libX11.so.6');
  const display: unknown = xlib.func('void *XOpenDisplay(const char *name)')(name);
  const root = xlib.func('unsigned long XDefaultRootWindow(void *display)')(display);
  const grab = xlib.func(
    'int XGrabKeyboard(void *display, unsigned long window, int ownerEvents, int pointerMode, int keyboardMode, unsigned long time)',
  );
  if (grab(display, root, 0, ASYNCHRONOUS, ASYNCHRONOUS, 0) !== 0) throw new Error('The keyboard is taken');
  const pending = xlib.func('int XPending(void *display)');
  const nextEvent = xlib.func('int XNextEvent(void *display, void *event)');
  let presses = 0;
  return {
    presses: () => presses,
    letGo() {
      const event = Buffer.alloc(192);
      while (pending(display) > 0) {
        nextEvent(display, event);
        if (event.readInt32LE(0) === KEY_PRESS) presses += 1;
      }
      xlib.func('int XCloseDisplay(void *display)')(display);
    },
  };
};
