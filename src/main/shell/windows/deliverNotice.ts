import type { BrowserWindow } from 'electron';
import type { NoticeName } from '#shared/messages.ts';
import type { WindowKind } from '#shared/windows.ts';
import { liveWindow, liveWindows } from './windowSlots.ts';

const send = (window: BrowserWindow, name: NoticeName, payload: unknown) => {
  try {
    if (!window.webContents.isDestroyed()) window.webContents.send(name, payload);
  } catch {
    // One window that is going away must not keep the others from hearing.
  }
};

/** A missing or destroyed window is skipped. */
export const deliverNotice = (to: WindowKind | 'all', name: NoticeName, payload: unknown): void => {
  if (to === 'all') {
    for (const [, window] of liveWindows()) send(window, name, payload);
    return;
  }
  const window = liveWindow(to);
  if (window) send(window, name, payload);
};
