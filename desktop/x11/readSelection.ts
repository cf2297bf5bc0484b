import type { XEvent } from 'x11';
import { decode, targetsOf, typesOf } from './clipFormats.ts';
import type { XDisplay } from './xDisplay.ts';

/** An application that does not answer within this time counts as one without content: what it had copied is lost then. */
const ANSWER_LIMIT_MS = 3000;
const NEW_VALUE = 0;

/** Keeps the events that come while nobody waits, so that none is missed between two steps. */
const inbox = (display: XDisplay, accept: (event: XEvent) => boolean) => {
  const arrived: XEvent[] = [];
  let wake: (() => void) | undefined;
  const close = display.onEvent((event) => {
    if (!accept(event)) return;
    arrived.push(event);
    wake?.();
  });
  const next = async () => {
    if (arrived.length === 0) {
      await new Promise<void>((resolve) => {
        const timer = setTimeout(resolve, ANSWER_LIMIT_MS);
        wake = () => {
          clearTimeout(timer);
          resolve();
        };
      });
    }
    return arrived.shift();
  };
  return { next, close };
};

const convert = async (display: XDisplay, selection: string, target: string): Promise<Buffer | undefined> => {
  const { x } = display;
  const [from, to, into, INCR] = (await Promise.all(
    [selection, target, 'TANDRIVEL_PASTE', 'INCR'].map(display.atom),
  )) as [number, number, number, number];
  // A window for each transfer keeps those that run at the same time apart.
  const window = display.createWindow();
  const events = inbox(
    display,
    (event) =>
      (event.name === 'SelectionNotify' && event.requestor === window) ||
      (event.name === 'PropertyNotify' && event.wid === window && event.state === NEW_VALUE),
  );
  const take = () => display.property(window, into, { remove: true });
  try {
    x.ConvertSelection(window, from, to, into);
    let event = await events.next();
    while (event && event.name !== 'SelectionNotify') event = await events.next();
    if (!event?.property) return undefined;
    const whole = await take();
    if (whole?.type !== INCR) return whole?.data;

    const pieces: Buffer[] = [];
    while (await events.next()) {
      const piece = await take();
      if (!piece?.data.length) return Buffer.concat(pieces);
      pieces.push(piece.data);
    }
    return undefined;
  } finally {
    events.close();
    x.DestroyWindow(window);
  }
};

/** The MIME types that the application which copied last has to offer. */
export const readSelectionTypes = async (display: XDisplay, selection: string): Promise<string[]> => {
  const atoms = await convert(display, selection, 'TARGETS');
  if (!atoms) return [];
  const ids = Array.from({ length: atoms.length >> 2 }, (_, index) => atoms.readUInt32LE(index * 4));
  return typesOf(await Promise.all(ids.map(display.atomName)));
};

export const readSelection = async (
  display: XDisplay,
  selection: string,
  type: string,
): Promise<Buffer | undefined> => {
  for (const target of targetsOf(type)) {
    const data = await convert(display, selection, target);
    if (data) return decode(target, data);
  }
  return undefined;
};
