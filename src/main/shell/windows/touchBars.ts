/** No window of the program ever carries a macOS Touch Bar, also not while it quits or updates. */
import { app, BrowserWindow, type TouchBar } from 'electron';

const state = { quitting: false, disabled: true };

const onMac = () => process.platform === 'darwin';

export const canCreateTouchBar = (): boolean => onMac() && !state.quitting && !state.disabled;

const setTouchBar = (window: BrowserWindow, bar: TouchBar | null) => {
  try {
    if (!window.isDestroyed()) window.setTouchBar(bar);
  } catch {
    // A window that is going away needs none.
  }
};

export const attachTouchBar = (window: BrowserWindow, bar: TouchBar): void => {
  if (canCreateTouchBar()) setTouchBar(window, bar);
};

export const clearTouchBar = (window: BrowserWindow): void => setTouchBar(window, null);

export const clearAllTouchBars = (): void => {
  if (onMac()) for (const window of BrowserWindow.getAllWindows()) clearTouchBar(window);
};

/** The system may ask for the bar once more while windows close. */
export const deepClearTouchBars = (): void => {
  if (!onMac()) return;
  clearAllTouchBars();
  setImmediate(clearAllTouchBars);
  for (const ms of [30, 120]) setTimeout(clearAllTouchBars, ms).unref();
};

export const markQuittingOrUpdating = (): void => {
  state.quitting = true;
  clearAllTouchBars();
};

export const disableTouchBarGlobally = (): void => {
  state.disabled = true;
  clearAllTouchBars();
};

export const initTouchBarGuards = (): void => {
  if (!onMac()) return;
  app.on('before-quit', () => {
    markQuittingOrUpdating();
    deepClearTouchBars();
  });
  app.on('browser-window-created', (_event, window) => {
    clearTouchBar(window);
    window.on('close', () => clearTouchBar(window));
  });
};
