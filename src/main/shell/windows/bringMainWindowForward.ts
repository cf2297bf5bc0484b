import { app, type BrowserWindow, screen } from 'electron';
import { logger } from '#main/log.ts';
import { middleOf, withinReach } from './placement.ts';
import { liveWindow } from './windowSlots.ts';

const log = logger('MAIN');

/** The display on which it was closed may be gone. */
const bringWithinReach = (window: BrowserWindow) => {
  if (window.isMaximized() || window.isFullScreen()) return;
  const bounds = window.getBounds();
  const place = withinReach(bounds, screen.getDisplayNearestPoint(middleOf(bounds)));
  if (place !== bounds) window.setBounds(place);
};

/** Answers whether there is a main window. */
export const bringMainWindowForward = (): boolean => {
  const window = liveWindow('MainWindow');
  if (!window) return false;
  try {
    if (window.isMinimized()) window.restore();
    bringWithinReach(window);
    window.show();
    window.focus();
    if (process.platform === 'darwin') app.focus({ steal: true });
  } catch (error) {
    log.warn('bring forward failed:', error);
  }
  return true;
};
