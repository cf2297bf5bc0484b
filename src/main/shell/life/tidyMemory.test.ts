import { expect, test, vi } from 'vitest';
import { tidyMemory } from './tidyMemory.ts';

const MB = 1024 * 1024;

test('clears much garbage away, and only while nobody types', () => {
  vi.useFakeTimers();
  let used = 30 * MB;
  let idle = 0;
  const collect = vi.fn(() => {
    used = 20 * MB;
  });
  tidyMemory(() => idle, { used: () => used, collect });
  const after = (now: { used: number; idle: number }) => {
    ({ used, idle } = now);
    vi.advanceTimersByTime(60_000);
    return collect.mock.calls.length;
  };
  expect(after({ used: 30 * MB, idle: 1 })).toBe(0);
  expect(after({ used: 30 * MB, idle: 60 })).toBe(1);
  expect(after({ used: 30 * MB, idle: 60 })).toBe(1);
  expect(after({ used: 40 * MB, idle: 60 })).toBe(2);
  vi.useRealTimers();
});
