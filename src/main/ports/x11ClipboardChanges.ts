import { logger } from '../log.ts';
import { foreignFunctions } from './foreignFunctions.ts';
import { openX11Display } from './x11Display.ts';

const log = logger('x11ClipboardChanges');

const ON_EVERY_CHANGE = 0b111;

/** Xlib reads the events with its code: once collected, the library would be unloaded from under it. */
const libraries: unknown[] = [];

const open = (): (() => number) | null => {
  const connection = openX11Display();
  if (!connection) return null;
  const { display, xlib } = connection;
  const { load } = foreignFunctions();
  const xfixes = load('libXfixes.so.3');
  libraries.push(xfixes);
  const query = xfixes.func('int XFixesQueryExtension(void *display, void *event, void *error)');
  const select = xfixes.func(
    'void XFixesSelectSelectionInput(void *display, unsigned long window, unsigned long selection, unsigned long events)',
  );
  const internAtom = xlib.func(
    'unsigned long XInternAtom(void *display, const char *name, int onlyIfExists)',
  );
  const pending = xlib.func('int XPending(void *display)');
  const nextEvent = xlib.func('int XNextEvent(void *display, void *event)');
  const sync = xlib.func('int XSync(void *display, int discard)');
  const root = xlib.func('unsigned long XDefaultRootWindow(void *display)')(display);

  const event = Buffer.alloc(192);
  if (!query(display, event, event)) return null;
  select(display, root, internAtom(display, 'CLIPBOARD', 0), ON_EVERY_CHANGE);
  sync(display, 0);
  let changes = 0;
  return () => {
    for (; pending(display) > 0; changes += 1) nextEvent(display, event);
    return changes;
  };
};

/** Answers how often anybody has copied so far, the program included; null where the X server doesn't tell. */
export const x11ClipboardChanges = (): (() => number | null) => {
  let count: (() => number) | null | undefined;
  return () => {
    if (count === undefined) {
      count = null;
      try {
        count = open();
      } catch (error) {
        log.info('the clipboard is read anew for each snippet:', error);
      }
    }
    return count?.() ?? null;
  };
};
