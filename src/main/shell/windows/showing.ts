/** How a hidden window comes up: painted first, then seen, then with the keyboard. */
import type { BrowserWindow } from 'electron';
import { earnForeground } from '#main/ports/windows/windowsForeground.ts';
import { pause } from '#shared/pause.ts';
import type { WindowState } from './windowStates.ts';

const TWO_FRAMES = 'new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done(1))))';
const TWO_FRAMES_MS = 120;
const ON_TOP_MS = 250;
const GRACE_MS = 700;
const MAC_RETRIES_MS = [200, 400];
const SPACE_MS = 30;

/** Resolves in any case: a page that paints nothing must not keep a window away. */
export const waitTwoFrames = async (window: BrowserWindow, timeoutMs = TWO_FRAMES_MS): Promise<void> => {
  const painted = window.webContents.executeJavaScript(TWO_FRAMES).catch(() => {});
  await Promise.race([painted, pause(timeoutMs)]);
};

/** Keeps it above the others until the desktop has sorted its windows, and longer if its user pins it meanwhile. */
const pulseOnTop = (window: BrowserWindow, state: WindowState, platform: string) => {
  if (window.isAlwaysOnTop()) return;
  window.setAlwaysOnTop(true, platform === 'darwin' ? 'floating' : 'normal');
  setTimeout(() => !window.isDestroyed() && window.setAlwaysOnTop(state.pinned), ON_TOP_MS);
};

/** Opens it on the Space that the user is on, not on its own. */
const showOnCurrentSpace = (window: BrowserWindow) => {
  window.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true });
  window.show();
  setTimeout(() => !window.isDestroyed() && window.setVisibleOnAllWorkspaces(false), SPACE_MS);
};

const showOnMac = async (window: BrowserWindow, state: WindowState, isCurrent: () => boolean) => {
  state.ignoresNextBlur = true;
  for (const wait of [0, ...MAC_RETRIES_MS]) {
    if (wait) await pause(wait);
    if (!isCurrent() || (wait && window.isVisible())) break;
    showOnCurrentSpace(window);
    window.focus();
  }
  state.ignoresNextBlur = false;
};

interface Showing {
  state: WindowState;
  /** False once the window was hidden or shown anew. */
  isCurrent(): boolean;
  focus: boolean;
  platform?: string;
}

export const showWindow = async (
  window: BrowserWindow,
  { state, isCurrent, focus, platform = process.platform }: Showing,
): Promise<void> => {
  if (!focus) {
    window.showInactive();
    return;
  }
  state.graceUntil = Date.now() + GRACE_MS;
  pulseOnTop(window, state, platform);
  if (platform === 'darwin') {
    void showOnMac(window, state, isCurrent);
    return;
  }
  if (platform === 'linux') {
    // Seen only once it is painted: what it showed before must not flash up.
    window.setOpacity(0);
    window.showInactive();
    await waitTwoFrames(window);
    if (window.isDestroyed()) return;
    window.setOpacity(1);
    if (!isCurrent()) return;
  } else {
    if (platform === 'win32') earnForeground();
    window.show();
  }
  window.focus();
  window.moveTop();
};
