import { BrowserWindow } from 'electron';

/** True when one of the program's own windows really has the keyboard; its overlays never take it. */
export const ourWindowHasRealFocus = (): boolean => {
  try {
    const window = BrowserWindow.getFocusedWindow();
    return Boolean(window && !window.isDestroyed() && window.isVisible() && window.isFocusable());
  } catch {
    return false;
  }
};
