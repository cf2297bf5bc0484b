import { sharedX11Display } from './x11Display.ts';

const ASYNCHRONOUS = 1;
const CURRENT_TIME = 0;
const ALREADY_GRABBED = 1;

const bind = () => {
  const connection = sharedX11Display();
  if (!connection) return null;
  const { display, xlib } = connection;
  const root = xlib.func('unsigned long XDefaultRootWindow(void *display)')(display);
  const createWindow = xlib.func(
    'unsigned long XCreateSimpleWindow(void *display, unsigned long parent, int x, int y, unsigned int width, unsigned int height, unsigned int border, unsigned long borderColour, unsigned long background)',
  );
  const grab = xlib.func(
    'int XGrabKeyboard(void *display, unsigned long window, int ownerEvents, int pointerMode, int keyboardMode, unsigned long time)',
  );
  // Never shown, it can't get the keyboard: the question takes nothing from anybody.
  const window = createWindow(display, root, 0, 0, 1, 1, 0, 0, 0);
  return () => grab(display, window, 0, ASYNCHRONOUS, ASYNCHRONOUS, CURRENT_TIME) === ALREADY_GRABBED;
};

let bound: ReturnType<typeof bind> | undefined;

let ownUntil = 0;

/** The program's own gates count as a grab, too. */
export const noteOwnGrab = (forMs: number): void => {
  ownUntil = performance.now() + forMs;
};

/** Screen lockers and questions for a password keep the keyboard to themselves; the hook hears it all the same. */
export const isX11KeyboardGrabbed = (): boolean => {
  if (performance.now() < ownUntil) return false;
  if (bound === undefined) bound = bind();
  return bound?.() ?? false;
};
