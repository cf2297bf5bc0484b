import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

const { powerMonitor, screen, app } = vi.hoisted(() => ({
  powerMonitor: {} as EventEmitter,
  screen: {} as EventEmitter,
  app: {} as EventEmitter,
}));
vi.mock('electron', () => ({ powerMonitor, screen, app }));

import type { BrowserWindow } from 'electron';
import { putWindow } from '#main/shell/windows/windowSlots.ts';
import { followSystem } from './followSystem.ts';

const matcher = {
  noteSessionTransition: vi.fn(),
  forceReinitialize: vi.fn(),
  forceWatchdogTick: vi.fn(),
};

const restoreWindows = vi.fn();

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  vi.clearAllMocks();
  for (const emitter of [powerMonitor, screen, app])
    Object.assign(emitter, new EventEmitter(), EventEmitter.prototype);
  followSystem(matcher, restoreWindows);
});
afterEach(() => vi.useRealTimers());

it('has the matcher begin anew once, when a burst of changes is over', () => {
  screen.emit('display-added');
  vi.advanceTimersByTime(1000);
  screen.emit('display-metrics-changed', {}, {}, ['bounds', 'workArea']);
  vi.advanceTimersByTime(1000);
  powerMonitor.emit('unlock-screen');
  vi.advanceTimersByTime(1499);
  expect(matcher.forceReinitialize).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(matcher.forceReinitialize.mock.calls).toEqual([['unlock', 2000]]);
  expect(matcher.noteSessionTransition).toHaveBeenCalledTimes(3);
});

it('takes no notice of a taskbar that moves', () => {
  screen.emit('display-metrics-changed', {}, {}, ['workArea']);
  vi.advanceTimersByTime(5000);
  expect(matcher.forceReinitialize).not.toHaveBeenCalled();
});

it('has hidden windows painted anew when the graphics were lost, and lost ones made anew after a sleep', () => {
  const invalidate = vi.fn();
  const window = { isDestroyed: () => false, webContents: { invalidate, isDestroyed: () => true } };
  putWindow('QuickAccessWindow', window as unknown as BrowserWindow);
  app.emit('child-process-gone', {}, { type: 'Utility', reason: 'crashed' });
  expect(invalidate).not.toHaveBeenCalled();
  app.emit('child-process-gone', {}, { type: 'GPU', reason: 'crashed' });
  powerMonitor.emit('resume');
  expect(invalidate).toHaveBeenCalledTimes(2);
  expect(restoreWindows).toHaveBeenCalledTimes(1);
});
