import koffi from 'koffi';

const open = () => {
  const xlib = koffi.load('libX11.so.6');
  const display = xlib.func('void *XOpenDisplay(const char *name)')(null);
  const root = xlib.func('unsigned long XDefaultRootWindow(void *display)')(display);
  const query = xlib.func(
    'int XQueryPointer(void *display, unsigned long window, _Out_ unsigned long *root, _Out_ unsigned long *child, _Out_ int *x, _Out_ int *y, _Out_ int *windowX, _Out_ int *windowY, _Out_ unsigned int *mask)',
  );
  return () => {
    const x = [0];
    const y = [0];
    query(display, root, [0], [0], x, y, [0], [0], [0]);
    return { x: x[0]!, y: y[0]! };
  };
};

let ask: ReturnType<typeof open> | undefined;

/** The program asks without waiting, which the asynchronous connection can't answer. */
export const pointerPosition = (): { x: number; y: number } => {
  ask ??= open();
  return ask();
};
