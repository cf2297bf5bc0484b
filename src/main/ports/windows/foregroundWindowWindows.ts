import {
  type ForegroundWindow,
  type ForegroundWindowRef,
  orNull,
  processBaseName,
  type ScreenRect,
  unknownForegroundWindow,
} from '../foregroundWindow.ts';
import type { WindowsWindowCalls } from './windowsWindowCalls.ts';

/** Windows places minimised windows beyond this edge. */
const OFF_SCREEN = -30000;

const handleOf = (target: ForegroundWindowRef | null) =>
  typeof target === 'bigint' && target ? target : null;

/** `calls` answers null where user32 cannot be loaded. */
export const windowsForegroundWindow = (
  calls: () => WindowsWindowCalls | null,
  ownPid = process.pid,
): ForegroundWindow => {
  const ask = <T>(question: (windows: WindowsWindowCalls) => T | null): T | null =>
    orNull(() => {
      const windows = calls();
      return windows && question(windows);
    });
  /** Asks about the window in front, when there is one. */
  const askForeground = <T>(question: (windows: WindowsWindowCalls, front: bigint) => T | null): T | null =>
    ask((windows) => {
      const front = windows.foreground();
      return front ? question(windows, front) : null;
    });

  const foregroundIsWindow = (target: ForegroundWindowRef | null) => {
    const handle = handleOf(target);
    if (!handle) return null;
    return askForeground((windows, front) => {
      if (front === handle) return true;
      const pid = windows.processId(front);
      return pid !== 0 && pid === windows.processId(handle);
    });
  };

  const foregroundIsExactWindow = (target: ForegroundWindowRef | null) => {
    const handle = handleOf(target);
    return handle ? askForeground((_, front) => front === handle) : null;
  };

  return {
    ...unknownForegroundWindow,
    captureForegroundWindow: () => askForeground((_, front) => front),
    restoreForegroundWindow(target) {
      const handle = handleOf(target);
      if (handle) ask((windows) => windows.setForeground(handle));
    },
    forceForegroundWindow(target) {
      const handle = handleOf(target);
      if (!handle) return null;
      return ask((windows) => {
        if (orNull(() => windows.isHung(handle))) return false;
        windows.setForeground(handle);
        return foregroundIsWindow(handle);
      });
    },
    foregroundIsOurProcess: () => askForeground((windows, front) => windows.processId(front) === ownPid),
    foregroundIsWindow,
    foregroundIsExactWindow,
    whileInFront(target, act) {
      if (foregroundIsExactWindow(target) === false) return false;
      act();
      return true;
    },
    foregroundHasKeyboardFocus: () => ask((windows) => windows.hasFocusedControl()),
    targetWindowAddress(target) {
      const handle = handleOf(target);
      return handle ? Number(handle) : null;
    },
    nativeHandleAddress(handle) {
      if (handle.length < 4) return null;
      return handle.length < 8 ? handle.readUInt32LE() : Number(handle.readBigUInt64LE());
    },
    getForegroundWindowRect: () =>
      askForeground((windows, front): ScreenRect | null => {
        const edges = windows.visibleFrame(front) ?? windows.windowFrame(front);
        if (!edges) return null;
        const { left: x, top: y } = edges;
        const [width, height] = [edges.right - x, edges.bottom - y];
        if (width <= 0 || height <= 0 || x <= OFF_SCREEN || y <= OFF_SCREEN) return null;
        return { x, y, width, height };
      }),
    getForegroundProcessName: () =>
      askForeground((windows, front) => {
        const pid = windows.processId(front);
        const path = pid ? windows.processPath(pid) : null;
        return path && processBaseName(path);
      }),
  };
};
