import { expect, test, vi } from 'vitest';
import { tidyMemory, tidyPages } from './tidyMemory.ts';

const MB = 1024 * 1024;

test('clears much garbage away, and only while nobody types', () => {
  vi.useFakeTimers();
  let held = 30 * MB;
  let idle = 0;
  const collect = vi.fn(() => {
    held = 20 * MB;
  });
  tidyMemory(() => idle, { held: () => held, collect });
  const after = (now: { held: number; idle: number }) => {
    ({ held, idle } = now);
    vi.advanceTimersByTime(60_000);
    return collect.mock.calls.length;
  };
  expect(after({ held: 30 * MB, idle: 1 })).toBe(0);
  expect(after({ held: 30 * MB, idle: 60 })).toBe(1);
  expect(after({ held: 21 * MB, idle: 60 })).toBe(1);
  expect(after({ held: 25 * MB, idle: 10 })).toBe(1);
  expect(after({ held: 25 * MB, idle: 60 })).toBe(2);
  expect(after({ held: 40 * MB, idle: 10 })).toBe(3);
  vi.useRealTimers();
});

test('the pages clear up once after each time that somebody has worked', () => {
  vi.useFakeTimers();
  let idle = 0;
  const clear = vi.fn();
  tidyPages(() => idle, clear);
  const cleared = [0, 60, 120, 3, 60].map((now) => {
    idle = now;
    vi.advanceTimersByTime(60_000);
    return clear.mock.calls.length;
  });
  expect(cleared).toEqual([0, 1, 1, 1, 2]);
  vi.useRealTimers();
});
