import { foreignFunctions } from '../foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';
import { ATOM, x11Properties } from './x11Properties.ts';

const MOST_PROTOCOLS = 32;
const CLIENT_MESSAGE = 33;

/** Asks applications for a sign of life, which they give behind everything that they were told before. */
export interface X11Pings {
  /** The ping's number; null where the application knows no pings, or nobody would hear of the answer. */
  ping(window: number): number | null;
  /** The number of the ping that a message to the window manager answers. */
  answeredBy(message: readonly number[]): number | null;
  isOpen(window: number): boolean;
}

export const x11Pings = (connection: X11Display): X11Pings => {
  const { display, xlib } = connection;
  const { decode } = foreignFunctions();
  const { atom, madeAtom, read } = x11Properties(connection);
  // News are also read while the display is held for another connection: a question from here would never be answered,
  // and the whole desktop would stand still.
  const pingAtom = madeAtom('_NET_WM_PING');
  const sendEvent = xlib.func(
    'int XSendEvent(void *display, unsigned long window, int propagate, long mask, void *event)',
  );
  const sync = xlib.func('int XSync(void *display, int discard)');
  const root = Number(xlib.func('unsigned long XDefaultRootWindow(void *display)')(display));

  const answersPings = (window: number) =>
    read(root, '_NET_SUPPORTING_WM_CHECK', ATOM.window, 1, () => true) === true &&
    read(window, 'WM_PROTOCOLS', ATOM.atom, MOST_PROTOCOLS, (data, items) =>
      Array.from(decode(data, 'unsigned long', items) as ArrayLike<number | bigint>, Number).includes(
        pingAtom,
      ),
    ) === true;

  let pings = 0;
  return {
    ping(window) {
      if (!answersPings(window)) return null;
      pings += 1;
      const event = Buffer.alloc(192);
      event.writeInt32LE(CLIENT_MESSAGE, 0);
      event.writeBigUInt64LE(BigInt(window), 32);
      event.writeBigUInt64LE(BigInt(atom('WM_PROTOCOLS')), 40);
      event.writeInt32LE(32, 48);
      event.writeBigInt64LE(BigInt(pingAtom), 56);
      event.writeBigInt64LE(BigInt(pings), 64);
      event.writeBigInt64LE(BigInt(window), 72);
      sendEvent(display, window, 0, 0, event);
      sync(display, 0);
      return pings;
    },
    // The window manager sends pings of its own, with the time in place of a number.
    answeredBy: ([name, number = 0]) => (name === pingAtom && number > 0 && number <= pings ? number : null),
    isOpen: (window) => read(window, 'WM_STATE', ATOM.any, 1, () => true) === true,
  };
};
