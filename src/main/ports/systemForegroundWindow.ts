import type { ForegroundWindow } from './foregroundWindow.ts';
import { macForegroundWindow } from './foregroundWindowMac.ts';
import { windowsForegroundWindow } from './foregroundWindowWindows.ts';
import { macWindowCalls } from './macWindowCalls.ts';
import { windowsWindowCalls } from './windowsWindowCalls.ts';
import { x11ForegroundWindow } from './x11/foregroundWindowX11.ts';

export const systemForegroundWindow = (): ForegroundWindow => {
  if (process.platform === 'win32') return windowsForegroundWindow(windowsWindowCalls);
  if (process.platform === 'darwin') return macForegroundWindow(macWindowCalls());
  return x11ForegroundWindow();
};
