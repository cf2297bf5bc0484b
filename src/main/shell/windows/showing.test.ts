import type { BrowserWindow } from 'electron';
import { afterEach, expect, test, vi } from 'vitest';
import { showWindow } from './showing.ts';
import { stateOf } from './windowStates.ts';

afterEach(() => vi.useRealTimers());

test.each([true, false])('an open window stays on top if it is pinned at once: %s', async (pinned) => {
  vi.useFakeTimers();
  const state = stateOf('QuickAccessWindow');
  let isOnTop = false;
  const window = {
    isAlwaysOnTop: () => isOnTop,
    setAlwaysOnTop(onTop: boolean) {
      isOnTop = onTop;
    },
    isDestroyed: () => false,
    webContents: { executeJavaScript: async () => 1 },
    ...{ setOpacity() {}, showInactive() {}, focus() {}, moveTop() {} },
  } as unknown as BrowserWindow;
  await showWindow(window, { state, isCurrent: () => true, focus: true, platform: 'linux' });
  expect(isOnTop).toBe(true);
  state.pinned = pinned;
  window.setAlwaysOnTop(pinned);
  await vi.runAllTimersAsync();
  expect(isOnTop).toBe(pinned);
});
