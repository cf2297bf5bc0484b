/** Questions that the program asks without waiting, which the asynchronous connection can't answer. */
import koffi from 'koffi';

const connect = () => {
  const xlib = koffi.load('libX11.so.6');
  const display = xlib.func('void *XOpenDisplay(const char *name)')(null);
  const root = xlib.func('unsigned long XDefaultRootWindow(void *display)')(display);
  return { xlib, display, root };
};

const once = <T>(make: () => T) => {
  let made: T | undefined;
  return () => {
    made ??= make();
    return made;
  };
};

const connection = once(connect);

const pointerQuery = once(() =>
  connection().xlib.func(
    'int XQueryPointer(void *display, unsigned long window, _Out_ unsigned long *root, _Out_ unsigned long *child, _Out_ int *x, _Out_ int *y, _Out_ int *windowX, _Out_ int *windowY, _Out_ unsigned int *mask)',
  ),
);

const idleQuery = once(() => {
  const info = koffi.struct('XScreenSaverInfo', {
    window: 'unsigned long',
    state: 'int',
    kind: 'int',
    since: 'unsigned long',
    idle: 'unsigned long',
    events: 'unsigned long',
  });
  return koffi
    .load('libXss.so.1')
    .func('XScreenSaverQueryInfo', 'int', ['void *', 'unsigned long', koffi.out(koffi.pointer(info))]);
});

export const pointerPosition = (): { x: number; y: number } => {
  const { display, root } = connection();
  const x = [0];
  const y = [0];
  pointerQuery()(display, root, [0], [0], x, y, [0], [0], [0]);
  return { x: x[0]!, y: y[0]! };
};

/** Milliseconds since the last key or mouse event. Throws where the system has no library for it. */
export const idleTime = (): number => {
  const { display, root } = connection();
  const info: { idle?: number } = {};
  if (!idleQuery()(display, root, info))
    throw new Error('The X server does not tell how long it has been idle');
  return Number(info.idle);
};
