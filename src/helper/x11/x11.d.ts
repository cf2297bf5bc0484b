/** What the helper uses of the package "x11" besides what the desktop shell does. */
declare module 'x11' {
  export interface InputExtension {
    /** Null where the server is too old. */
    xi2: unknown;
    AllDevices: number;
    EventMask: { RawKeyPress: number; RawKeyRelease: number };
    XISelectEvents(window: number, masks: { deviceId: number; mask: number }[]): void;
  }

  export interface TestExtension {
    KeyRelease: number;
    FakeInput(type: number, keycode: number, time: number, window: number, x: number, y: number): void;
  }

  export interface XClient {
    QueryKeymap(answer: Answer<Buffer>): void;
    GetModifierMapping(answer: Answer<number[][]>): void;
    require(name: 'xinput', answer: Answer<InputExtension>): void;
    require(name: 'xtest', answer: Answer<TestExtension>): void;
    on(event: 'end', listener: () => void): this;
  }
}
