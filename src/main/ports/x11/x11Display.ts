import type { LibraryHandle } from 'koffi';
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';
import { ensureLinuxX11Libs } from './x11Libraries.ts';

const log = logger('x11Display');

/** A connection to the X server and the library to bind functions from. */
export interface X11Display {
  /** The `Display *` that every call takes. */
  display: unknown;
  xlib: LibraryHandle;
}

let xlib: LibraryHandle | null | undefined;

const loadXlib = (): LibraryHandle | null => {
  if (xlib !== undefined) return xlib;
  xlib = null;
  if (process.platform !== 'linux') return null;
  try {
    ensureLinuxX11Libs();
    const { load } = foreignFunctions();
    const loaded = load('libX11.so.6');
    loaded.func('int XInitThreads()')();
    // Xlib ends the process when a request fails, such as one about a window that has just closed.
    // Any harmless C function serves as the handler, and no thread has to come back to JavaScript.
    const harmless = load('libc.so.6').symbol('abs');
    loaded.func('void *XSetErrorHandler(void *handler)')(harmless);
    xlib = loaded;
  } catch (error) {
    log.info('libX11 is unavailable:', error);
  }
  return xlib;
};

/** A connection of its own, for an owner that selects events; null without an X server. */
export const openX11Display = (): X11Display | null => {
  const loaded = loadXlib();
  if (!loaded) return null;
  const display: unknown = loaded.func('void *XOpenDisplay(const char *name)')(null);
  return display ? { display, xlib: loaded } : null;
};

let shared: X11Display | null | undefined;

/** The connection for short questions and simulated keys, opened on first use and kept. */
export const sharedX11Display = (): X11Display | null => {
  if (shared === undefined) shared = openX11Display();
  return shared;
};
