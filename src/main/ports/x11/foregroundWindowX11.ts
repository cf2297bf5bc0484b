import {
  type ForegroundWindow,
  type ForegroundWindowRef,
  unknownForegroundWindow,
} from '../foregroundWindow.ts';
import {
  getX11ActiveWindowId,
  getX11FocusedWindowRect,
  touchX11Window,
  whileX11WindowHasKeyboard,
  x11FocusWindow,
} from './x11Windows.ts';

const x11IdOf = (target: ForegroundWindowRef | null) =>
  typeof target === 'object' && Number.isSafeInteger(target?.x11) ? target!.x11 : null;

export interface X11WindowQuestions {
  activeWindow(): number | null;
  focusedRect: typeof getX11FocusedWindowRect;
  focus(window: number): void;
  whileFocused(window: number, act: () => void): boolean;
  touch(window: number): void;
  /** Under Wayland the X server sees only some of the windows. */
  isWayland(): boolean;
}

const realQuestions: X11WindowQuestions = {
  activeWindow: getX11ActiveWindowId,
  focusedRect: getX11FocusedWindowRect,
  focus: x11FocusWindow,
  whileFocused: whileX11WindowHasKeyboard,
  touch: touchX11Window,
  isWayland: () => process.env.XDG_SESSION_TYPE?.toLowerCase() === 'wayland',
};

export const x11ForegroundWindow = (x11: X11WindowQuestions = realQuestions): ForegroundWindow => ({
  ...unknownForegroundWindow,
  captureForegroundWindow() {
    const id = x11.isWayland() ? null : x11.activeWindow();
    return id === null ? null : { x11: id };
  },
  restoreForegroundWindow(target) {
    const id = x11IdOf(target);
    if (id !== null) x11.focus(id);
  },
  foregroundIsOurProcess(ownX11Windows = []) {
    const id = x11.activeWindow();
    return id === null ? null : ownX11Windows.includes(id);
  },
  foregroundIsExactWindow(target) {
    const id = x11IdOf(target);
    if (id === null || x11.isWayland()) return null;
    const active = x11.activeWindow();
    return active === null ? null : active === id;
  },
  whileInFront(target, act) {
    const id = x11IdOf(target);
    if (id !== null && !x11.isWayland()) return x11.whileFocused(id, act);
    act();
    return true;
  },
  wake(target) {
    const id = x11IdOf(target);
    if (id !== null) x11.touch(id);
  },
  targetWindowAddress: x11IdOf,
  nativeHandleAddress: (handle) => (handle.length < 4 ? null : handle.readUInt32LE()),
  getForegroundWindowRect: () => x11.focusedRect(),
});
