import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createServerClock } from './serverClock.ts';

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => void vi.useRealTimers());

test("runs on from the server's time, whatever happens to the computer's clock", () => {
  const clock = createServerClock();
  expect(clock.serverNow()).toBe(1_000_000);
  clock.noteServerTime('5000000');
  vi.advanceTimersByTime(250);
  vi.setSystemTime(99);
  expect(clock.serverNow()).toBe(5_000_250);
});

test('those who wait are called once, in order, and one failure spares the others', () => {
  const clock = createServerClock();
  const called: string[] = [];
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  clock.whenServerTimeReady(() => called.push('first'));
  clock.whenServerTimeReady(() => {
    throw new Error('broken');
  });
  clock.whenServerTimeReady(() => called.push('cancelled'))();
  clock.whenServerTimeReady(() => called.push('last'));
  for (const useless of [0, -1, 'soon', undefined, Number.NaN]) clock.noteServerTime(useless);
  expect(called).toEqual([]);
  clock.noteServerTime(5);
  clock.noteServerTime(6);
  expect(called).toEqual(['first', 'last']);
  clock.whenServerTimeReady(() => called.push('at once'));
  expect(called).toEqual(['first', 'last', 'at once']);
  expect(warn).toHaveBeenCalledOnce();
});
