import type { X11Display } from './x11Display.ts';

export const ATOM = { any: 0, atom: 4, cardinal: 6, string: 31, window: 33 };

/** What programs and the window manager have written on windows, the root window included. */
export interface X11Properties {
  /** The number of a name; 0 as long as nobody has used it. */
  atom(name: string): number;
  /**
   * Answers what `take` makes of the property's address and number of items, and null without the property.
   * `length` counts four bytes each.
   */
  read<T>(
    window: number,
    name: string,
    type: number,
    length: number,
    take: (data: bigint, items: number) => T,
  ): T | null;
  /** The atom's number, also where nobody has used the name yet. */
  madeAtom(name: string): number;
  /** Sets a property and takes it away again: the window's application hears of both. */
  touch(window: number): void;
}

const REPLACE = 0;

export const x11Properties = ({ display, xlib }: X11Display): X11Properties => {
  const internAtom = xlib.func(
    'unsigned long XInternAtom(void *display, const char *name, int onlyIfExists)',
  );
  const getProperty = xlib.func(
    'int XGetWindowProperty(void *display, unsigned long window, unsigned long property, long offset, long length, int remove, unsigned long type, void *actualType, void *format, void *items, void *bytesAfter, void *data)',
  );
  const changeProperty = xlib.func(
    'int XChangeProperty(void *display, unsigned long window, unsigned long property, unsigned long type, int format, int mode, void *data, int items)',
  );
  const deleteProperty = xlib.func(
    'int XDeleteProperty(void *display, unsigned long window, unsigned long property)',
  );
  const flush = xlib.func('int XFlush(void *display)');
  const free = xlib.func('int XFree(void *data)');

  // Reused for every answer: these questions are asked on the way of each expansion.
  const [actualType, format, count, rest, address] = Array.from({ length: 5 }, () => Buffer.alloc(8)) as [
    Buffer,
    Buffer,
    Buffer,
    Buffer,
    Buffer,
  ];
  const atoms = new Map<string, number>();
  const atom = (name: string) => {
    const known = atoms.get(name) ?? Number(internAtom(display, name, 1));
    // A window manager that starts later makes the missing ones.
    if (known) atoms.set(name, known);
    return known;
  };

  return {
    atom,
    madeAtom(name) {
      const made = atoms.get(name) ?? Number(internAtom(display, name, 0));
      atoms.set(name, made);
      return made;
    },
    read(window, name, type, length, take) {
      const id = atom(name);
      const answers = [actualType, format, count, rest, address];
      if (!id || getProperty(display, window, id, 0, length, 0, type, ...answers) !== 0) return null;
      const data = address.readBigUInt64LE();
      if (!data) return null;
      try {
        const items = Number(count.readBigUInt64LE());
        return items > 0 ? take(data, items) : null;
      } finally {
        free(data);
      }
    },
    touch(window) {
      const property = Number(internAtom(display, '_TANDRIVEL_PASTED', 0));
      changeProperty(display, window, property, ATOM.cardinal, 32, REPLACE, address, 1);
      deleteProperty(display, window, property);
      flush(display);
    },
  };
};
