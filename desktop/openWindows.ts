import type { BrowserWindow } from './browserWindow.ts';

/** Every window that is not destroyed, in the order in which they were made. */
export const openWindows = new Set<BrowserWindow>();
