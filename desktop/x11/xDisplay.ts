import x11, { type XClient, type XEvent, type XProperty } from 'x11';

const ANY_TYPE = 0;
/** In words of four bytes: more than any property holds. */
const WHOLE = 0x1fffffff;
const APPEND = 2;
/** These atoms have the same numbers everywhere. */
const STRING = 31;
const WM_NAME = 39;

/** The program's own connection to the X server. */
export interface XDisplay {
  x: XClient;
  root: number;
  atom(name: string): Promise<number>;
  atoms<Name extends string>(names: readonly Name[]): Promise<Record<Name, number>>;
  atomName(atom: number): Promise<string>;
  /** Answers undefined when the window or the property is missing. */
  property(
    window: number,
    name: string | number,
    options?: { remove?: boolean },
  ): Promise<XProperty | undefined>;
  /** The server's time of this moment. */
  time(): Promise<number>;
  /** An unseen window that owns or receives things. */
  createWindow(): number;
  /** Asks for more kinds of events about a window than were asked for before. */
  listen(window: number, events: number): void;
  /** The screens that make up the desktop, the main one first. */
  screens(): Promise<{ x: number; y: number; width: number; height: number }[]>;
  /** Answers how to stop listening. */
  onEvent(listener: (event: XEvent) => void): () => void;
}

const connect = () =>
  new Promise<XDisplay>((resolve, reject) => {
    const client = x11.createClient({ bufferRequests: true, shm: false }, (error, display) => {
      if (error) return reject(error);
      const x = display.client;
      const screen = display.screen[0]!;
      const { root } = screen;
      const listened = new Map<number, number>();
      const listeners = new Set<(event: XEvent) => void>();
      x.on('event', (event) => {
        for (const listener of listeners) listener(event);
      });
      const names = new Map<string, Promise<number>>();

      const atom = (name: string) => {
        let known = names.get(name);
        if (!known) {
          known = new Promise((found, failed) => {
            x.InternAtom(false, name, (problem, id) => (problem ? failed(problem) : found(id)));
          });
          names.set(name, known);
        }
        return known;
      };

      const createWindow = () => {
        const id = x.AllocID();
        x.CreateWindow(id, root, -10, -10, 1, 1, 0, 0, x11.InputOnly, 0, {
          eventMask: x11.eventMask.PropertyChange,
        });
        return id;
      };

      let clock: number | undefined;
      const askedTimes: ((time: number) => void)[] = [];
      listeners.add(({ name, wid, time }) => {
        if (name === 'PropertyNotify' && wid === clock) askedTimes.shift()?.(time as number);
      });

      resolve({
        x,
        root,
        atom,
        async atoms(wanted) {
          const ids = await Promise.all(wanted.map(atom));
          return Object.fromEntries(wanted.map((name, at) => [name, ids[at]])) as never;
        },
        atomName: (id) =>
          new Promise((found) => x.GetAtomName(id, (problem, name) => found(problem ? '' : name))),
        async property(window, name, { remove = false } = {}) {
          const id = typeof name === 'number' ? name : await atom(name);
          return new Promise((found) => {
            x.GetProperty(remove ? 1 : 0, window, id, ANY_TYPE, 0, WHOLE, (problem, value) => {
              found(problem || value.type === 0 ? undefined : value);
              return true;
            });
          });
        },
        time: () =>
          new Promise((found) => {
            clock ??= createWindow();
            askedTimes.push(found);
            // It changes nothing, and its event names the time.
            x.ChangeProperty(APPEND, clock, WM_NAME, STRING, 8, []);
          }),
        createWindow,
        listen(window, events) {
          const eventMask = (listened.get(window) ?? 0) | events;
          listened.set(window, eventMask);
          x.ChangeWindowAttributes(window, { eventMask });
        },
        screens: () =>
          new Promise((found) => {
            const whole = [{ x: 0, y: 0, width: screen.pixel_width, height: screen.pixel_height }];
            x.require('xinerama', (problem, xinerama) => {
              if (problem) return found(whole);
              xinerama.QueryScreens((failure, screens) =>
                found(failure || !screens.length ? whole : screens),
              );
            });
          }),
        onEvent(listener) {
          listeners.add(listener);
          return () => listeners.delete(listener);
        },
      });
    });
    // Once connected this changes nothing: a window that is gone when a request about it arrives is no fault.
    client.on('error', reject);
  });

let connection: Promise<XDisplay> | undefined;

/** One connection for the whole process, opened at the first use. */
export const xDisplay = (): Promise<XDisplay> => {
  connection ??= connect();
  return connection;
};
