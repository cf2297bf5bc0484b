/**
 * The window in front: which one it is, whose, where, and how to bring it back. Null always means that the answer
 * cannot be told, here or in this session; nothing throws.
 */

/** A window to come back to: the native handle on Windows, the X11 id on Linux. Other systems have none. */
export type ForegroundWindowRef = bigint | { x11: number };

const idOf = (window: ForegroundWindowRef) => (typeof window === 'object' ? window.x11 : window);

/** False also where one of them is unknown. */
export const areDifferentWindows = (
  one: ForegroundWindowRef | null,
  other: ForegroundWindowRef | null,
): boolean => one !== null && other !== null && idOf(one) !== idOf(other);

/** Physical pixels on Windows and X11, points on macOS. */
export interface ScreenRect {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface ForegroundWindow {
  captureForegroundWindow(): ForegroundWindowRef | null;
  restoreForegroundWindow(target: ForegroundWindowRef | null): void;
  /** Answers whether the window is in front afterwards; a window that hangs is left alone. */
  forceForegroundWindow(target: ForegroundWindowRef | null): boolean | null;
  /** X11 tells the program's windows by their ids, Windows by the process. */
  foregroundIsOurProcess(ownX11Windows?: readonly number[]): boolean | null;
  /** Another window of the same process counts too. */
  foregroundIsWindow(target: ForegroundWindowRef | null): boolean | null;
  foregroundIsExactWindow(target: ForegroundWindowRef | null): boolean | null;
  /**
   * Runs `act`, which presses keys, unless another window than the target has the keyboard; answers whether it ran.
   * On X11 the keyboard stays where it is meanwhile.
   */
  whileInFront(target: ForegroundWindowRef | null, act: () => void): boolean;
  /**
   * To be called a few times after a paste. On X11 Chromium and what is built on it now and then overlook that the
   * clipboard has answered, until the next event comes.
   */
  wake(target: ForegroundWindowRef | null): void;
  foregroundHasKeyboardFocus(): boolean | null;
  targetWindowAddress(target: ForegroundWindowRef | null): number | null;
  /** The same number for one of the program's own windows, from the bytes of its native handle. */
  nativeHandleAddress(handle: Buffer): number | null;
  getForegroundWindowRect(): ScreenRect | null;
  /** The program file's name in lower case, such as "windowsterminal.exe". */
  getForegroundProcessName(): string | null;
  getForegroundWindowPidMac(): number | null;
}

/** What every system answers for the questions that it cannot tell. */
export const unknownForegroundWindow: ForegroundWindow = {
  captureForegroundWindow: () => null,
  restoreForegroundWindow: () => {},
  forceForegroundWindow: () => null,
  foregroundIsOurProcess: () => null,
  foregroundIsWindow: () => null,
  foregroundIsExactWindow: () => null,
  whileInFront(_target, act) {
    act();
    return true;
  },
  wake() {},
  foregroundHasKeyboardFocus: () => null,
  targetWindowAddress: () => null,
  nativeHandleAddress: () => null,
  getForegroundWindowRect: () => null,
  getForegroundProcessName: () => null,
  getForegroundWindowPidMac: () => null,
};

export const processBaseName = (path: string): string | null =>
  path.split(/[\\/]/).at(-1)?.toLowerCase() || null;

/** Runs a question to the operating system; a failure means that it cannot be told. */
export const orNull = <T>(question: () => T | null): T | null => {
  try {
    return question();
  } catch {
    return null;
  }
};
