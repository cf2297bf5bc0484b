import { app } from 'electron';
import { logger } from '#main/log.ts';
import { liveWindow } from './windowSlots.ts';

const log = logger('MAIN');

/** Answers whether there is a main window. */
export const bringMainWindowForward = (): boolean => {
  const window = liveWindow('MainWindow');
  if (!window) return false;
  try {
    if (window.isMinimized()) window.restore();
    window.show();
    window.focus();
    if (process.platform === 'darwin') app.focus({ steal: true });
  } catch (error) {
    log.warn('bring forward failed:', error);
  }
  return true;
};
