/** The part of the package "x11" that is used here; it brings no types of its own. */
declare module 'x11' {
  export interface XEvent {
    name: string;
    /** The window that the event is about. */
    wid: number;
    [field: string]: number | string | number[];
  }

  export interface XProperty {
    type: number;
    format: number;
    bytesAfter: number;
    data: Buffer;
  }

  interface WindowValues {
    eventMask?: number;
    overrideRedirect?: 0 | 1;
  }

  type Answer<T> = (error: Error | null, result: T) => void;

  export interface XClient {
    /** The number of the last request that was sent. */
    seq_num: number;
    stream: import('node:net').Socket;
    AllocID(): number;
    ReleaseID(id: number): void;
    InternAtom(onlyIfExists: boolean, name: string, answer: Answer<number>): void;
    GetAtomName(atom: number, answer: Answer<string>): void;
    CreateWindow(
      id: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      border: number,
      depth: number,
      kind: number,
      visual: number,
      values: WindowValues,
    ): void;
    DestroyWindow(id: number): void;
    MapWindow(id: number): void;
    ReparentWindow(id: number, parent: number, x: number, y: number): void;
    UnmapWindow(id: number): void;
    ConfigureWindow(
      id: number,
      values: { x?: number; y?: number; width?: number; height?: number; stackMode?: 0 | 1 },
    ): void;
    ChangeWindowAttributes(id: number, values: WindowValues): void;
    GetGeometry(id: number, answer: Answer<{ width: number; height: number }>): void;
    GetWindowAttributes(id: number, answer: Answer<{ mapState: 0 | 1 | 2 }>): void;
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      answer: Answer<{ destX: number; destY: number }>,
    ): void;
    GetKeyboardMapping(first: number, count: number, answer: Answer<number[][]>): void;
    GrabKey(
      window: number,
      ownerEvents: 0 | 1,
      modifiers: number,
      keycode: number,
      pointerMode: number,
      keyboardMode: number,
    ): void;
    UngrabKey(window: number, keycode: number, modifiers: number): void;
    UngrabKeyboard(time: number): void;
    SetInputFocus(id: number, revertTo: number): void;
    GetInputFocus(answer: Answer<{ focus: number }>): void;
    SendClientMessage(
      destination: number,
      wid: number,
      type: number,
      format: 32,
      data: number[],
      mask?: number,
    ): void;
    ChangeProperty(
      mode: 0 | 1 | 2,
      wid: number,
      name: number,
      type: number,
      format: 8 | 16 | 32,
      data: Buffer | number[],
    ): void;
    DeleteProperty(wid: number, name: number): void;
    GetProperty(
      remove: 0 | 1,
      wid: number,
      name: number,
      type: number,
      offset: number,
      length: number,
      answer: Answer<XProperty>,
    ): void;
    GetSelectionOwner(selection: number, answer: Answer<number>): void;
    SetSelectionOwner(owner: number, selection: number, time?: number): void;
    ConvertSelection(
      requestor: number,
      selection: number,
      target: number,
      property: number,
      time?: number,
    ): void;
    SendEvent(
      destination: number,
      propagate: boolean,
      mask: number,
      event: Partial<XEvent> & { name: string },
    ): void;
    require(
      name: 'shape',
      answer: Answer<{
        Op: { Set: number };
        Kind: { Bounding: number };
        Rectangles(op: number, kind: number, window: number, x: number, y: number, parts: number[][]): void;
      }>,
    ): void;
    require(
      name: 'xinerama',
      answer: Answer<{
        QueryScreens(answer: Answer<{ x: number; y: number; width: number; height: number }[]>): void;
      }>,
    ): void;
    on(event: 'event', listener: (event: XEvent) => void): this;
    on(event: 'error', listener: (error: Error) => void): this;
    off(event: 'event', listener: (event: XEvent) => void): this;
    terminate(): void;
  }

  export interface XScreen {
    root: number;
    pixel_width: number;
    pixel_height: number;
  }

  export const eventMask: Record<string, number>;
  export const InputOnly: number;
  export const createClient: (
    options: { bufferRequests: boolean; shm: false },
    ready: (error: Error | null, display: { client: XClient; screen: XScreen[] }) => void,
  ) => XClient;
}
