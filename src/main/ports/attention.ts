import { app } from 'electron';
import type { ProgramWindow } from './programWindows.ts';

/**
 * Points to a window without taking the keyboard: its frame flashes until the user comes, or the Dock icon jumps
 * once. Linux desktops have their notices. Answers how to end it.
 */
export const createAttention = (platform = process.platform) => {
  let end = () => {};
  let isFlashing = false;

  const flash = (window: ProgramWindow) => {
    isFlashing = true;
    const stop = () => {
      isFlashing = false;
      end = () => {};
      window.off('focus', stop);
      window.off('hide', stop);
      window.off('closed', forget);
      if (!window.isDestroyed()) window.flashFrame(false);
    };
    const forget = () => {
      isFlashing = false;
      end = () => {};
    };
    end = stop;
    window.on('focus', stop);
    window.on('hide', stop);
    window.on('closed', forget);
    window.flashFrame(true);
  };

  return {
    draw(window: ProgramWindow | undefined): void {
      if (platform === 'linux' || !window) return;
      if (!window.isVisible()) {
        if (platform === 'darwin') app.dock?.bounce('informational');
      } else if (!window.isFocused() && !isFlashing) flash(window);
    },
    stop: () => end(),
  };
};
