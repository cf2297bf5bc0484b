import { afterEach, expect, it, vi } from 'vitest';
import { revivePage } from './revivePage.ts';

afterEach(() => vi.useRealTimers());

it('loads a crashed page anew, three times a minute at most', () => {
  vi.useFakeTimers();
  const reload = vi.fn();
  const crashed = revivePage(reload);
  for (let crash = 0; crash < 5; crash += 1) {
    crashed();
    vi.advanceTimersByTime(1000);
  }
  expect(reload).toHaveBeenCalledTimes(3);
  vi.advanceTimersByTime(60_000);
  crashed();
  vi.advanceTimersByTime(1000);
  expect(reload).toHaveBeenCalledTimes(4);
});
