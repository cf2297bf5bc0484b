import { afterEach, describe, expect, it, vi } from 'vitest';

const { windows, listeners } = vi.hoisted(() => ({
  windows: [] as object[],
  listeners: new Map<string, (...heard: unknown[]) => void>(),
}));
vi.mock('electron', () => ({
  app: { on: (name: string, listener: () => void) => listeners.set(name, listener) },
  BrowserWindow: { getAllWindows: () => windows },
}));

import { attachTouchBar, canCreateTouchBar, initTouchBarGuards } from './touchBars.ts';

const openWindow = () => ({ isDestroyed: () => false, setTouchBar: vi.fn(), on: vi.fn() });

afterEach(() => vi.unstubAllGlobals());

describe('Touch Bars', () => {
  it('are taken from every window on macOS, and never attached', () => {
    vi.stubGlobal('process', { ...process, platform: 'darwin' });
    const window = openWindow();
    initTouchBarGuards();
    listeners.get('browser-window-created')?.({}, window);
    windows.push(window);
    listeners.get('before-quit')?.();
    attachTouchBar(window as never, {} as never);
    expect(canCreateTouchBar()).toBe(false);
    expect(window.setTouchBar.mock.calls.length).toBeGreaterThan(1);
    expect(window.setTouchBar.mock.calls.every(([bar]) => bar === null)).toBe(true);
  });
});
