import type { ForegroundWindow } from './foregroundWindow.ts';
import { macForegroundWindow } from './mac/foregroundWindowMac.ts';
import { macWindowCalls } from './mac/macWindowCalls.ts';
import { windowsForegroundWindow } from './windows/foregroundWindowWindows.ts';
import { windowsWindowCalls } from './windows/windowsWindowCalls.ts';
import { x11ForegroundWindow } from './x11/foregroundWindowX11.ts';

export const systemForegroundWindow = (): ForegroundWindow => {
  if (process.platform === 'win32') return windowsForegroundWindow(windowsWindowCalls);
  if (process.platform === 'darwin') return macForegroundWindow(macWindowCalls());
  return x11ForegroundWindow();
};
