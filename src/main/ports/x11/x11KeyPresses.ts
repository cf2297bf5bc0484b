import { logger } from '../../log.ts';
import type { KeyPresses } from '../keyPresses.ts';
import type { X11Display } from './x11Display.ts';
import { RAW_KEY_PRESS, strokeEvents } from './x11StrokeEvents.ts';
import { x11Strokes } from './x11Strokes.ts';

const log = logger('x11KeyPresses');

const bind = (strokes: X11Display): KeyPresses => {
  const { display, xlib } = strokes;
  const events = strokeEvents(strokes);
  const sync = xlib.func('int XSync(void *display, int discard)');
  const listener = {};
  return {
    listen() {
      events.read();
      events.latestPress = 0;
      // The server would answer nothing as long as keys are held.
      x11Strokes();
      events.listen(listener, 1 << RAW_KEY_PRESS);
      sync(display, 0);
    },
    stop: () => events.stop(listener),
    latest() {
      events.read();
      return events.latestPress;
    },
  };
};

const open = (): KeyPresses | null => {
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
export const x11KeyPresses = (): KeyPresses => {
  let bound: KeyPresses | null | undefined;
  const presses = () => {
    if (bound === undefined) bound = open();
    return bound;
  };
  return {
    listen() {
      try {
        presses()?.listen();
      } catch (error) {
        bound = null;
        log.info('keys are known from the hook alone:', error);
      }
    },
    stop: () => presses()?.stop(),
    latest: () => presses()?.latest() ?? 0,
  };
};
