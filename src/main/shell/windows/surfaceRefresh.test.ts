import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSurfaceRefresh, type RefreshedKind } from './surfaceRefresh.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const desk = (platform: NodeJS.Platform = 'linux') => {
  const state = { session: 1, pasting: false, visible: new Set<RefreshedKind>() };
  const renewed: string[] = [];
  const { refreshLinuxHiddenSurface: refresh } = createSurfaceRefresh({
    platform,
    sessionOf: () => state.session,
    isVisible: (kind) => state.visible.has(kind),
    isPasting: () => state.pasting,
    renew: async (kind) => void renewed.push(kind),
  });
  return { state, renewed, refresh };
};

test('a hidden window is renewed once, a moment after it has gone', () => {
  const { renewed, refresh } = desk();
  refresh('QuickAccessWindow');
  refresh('QuickAccessWindow', 10);
  vi.advanceTimersByTime(1199);
  expect(renewed).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(renewed).toEqual(['QuickAccessWindow']);
  const elsewhere = desk('win32');
  elsewhere.refresh('QuickAccessWindow');
  vi.advanceTimersByTime(2000);
  expect(elsewhere.renewed).toEqual([]);
});

test('a window that is used again stays', () => {
  const { state, renewed, refresh } = desk();
  refresh('ReplacementsWindow');
  state.session += 1;
  vi.advanceTimersByTime(20_000);
  expect(renewed).toEqual([]);
});

test('it waits for a paste and for a window in which the user types, but not for ever', () => {
  const { state, renewed, refresh } = desk();
  state.pasting = true;
  refresh('MultipleResourcesWindow', 150);
  vi.advanceTimersByTime(1000);
  state.pasting = false;
  vi.advanceTimersByTime(500);
  expect(renewed).toEqual(['MultipleResourcesWindow']);
  state.visible.add('ReplacementsWindow');
  refresh('MultipleResourcesWindow');
  vi.advanceTimersByTime(1200 + 20 * 500);
  state.visible.clear();
  vi.advanceTimersByTime(5000);
  expect(renewed).toHaveLength(1);
});
