import { expect, test, vi } from 'vitest';
import { tidyMemory } from './tidyMemory.ts';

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
  expect(after({ held: 25 * MB, idle: 60 })).toBe(1);
  expect(after({ held: 40 * MB, idle: 60 })).toBe(2);
  vi.useRealTimers();
});
