/** The program's live windows, one slot a kind. */
import type { BrowserWindow } from 'electron';
import { WINDOW_KINDS, type WindowKind } from '#shared/windows.ts';

const slots = new Map<WindowKind, BrowserWindow>();

export const putWindow = (kind: WindowKind, window: BrowserWindow): void => {
  slots.set(kind, window);
};

/** Empties the slot, unless another window has taken it meanwhile. */
export const dropWindow = (kind: WindowKind, window: BrowserWindow): void => {
  if (slots.get(kind) === window) slots.delete(kind);
};

/** The window of that kind, if there is one that can still be spoken to. */
export const liveWindow = (kind: WindowKind): BrowserWindow | undefined => {
  const window = slots.get(kind);
  return window && !window.isDestroyed() ? window : undefined;
};

export const liveWindows = (): [WindowKind, BrowserWindow][] =>
  WINDOW_KINDS.flatMap((kind) => {
    const window = liveWindow(kind);
    return window ? [[kind, window] as [WindowKind, BrowserWindow]] : [];
  });
