import { logger } from '../../log.ts';
import { type ClipboardChanges, unknownClipboardChanges } from '../clipboard.ts';
import { foreignFunctions } from '../foreignFunctions.ts';
import { openX11Display } from './x11Display.ts';
import { clientOf } from './x11SelectionNews.ts';

const log = logger('x11ClipboardChanges');

const ON_EVERY_CHANGE = 0b111;
/** Where Xlib's record holds the window that has the clipboard now. */
const OWNER = 48;
const REMEMBERED = 16;

/** Xlib reads the events with its code: once collected, the library would be unloaded from under it. */
const libraries: unknown[] = [];

const open = (): ClipboardChanges | null => {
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
  let copiers: number[] = [];
  const count = () => {
    for (; pending(display) > 0; changes += 1) {
      nextEvent(display, event);
      copiers = [...copiers, clientOf(Number(event.readBigUInt64LE(OWNER)))].slice(-REMEMBERED);
    }
    return changes;
  };
  return {
    count,
    copiersSince(earlier) {
      const since = count() - earlier;
      return since > 0 ? copiers.slice(-since) : [];
    },
  };
};

/** Nothing is known where the X server doesn't tell. */
export const x11ClipboardChanges = (): ClipboardChanges => {
  let opened: ClipboardChanges | null | undefined;
  const changes = () => {
    if (opened === undefined) {
      opened = null;
      try {
        opened = open();
      } catch (error) {
        log.info('the clipboard is read anew for each snippet:', error);
      }
    }
    return opened ?? unknownClipboardChanges;
  };
  return {
    count: () => changes().count(),
    copiersSince: (count) => changes().copiersSince(count),
  };
};
