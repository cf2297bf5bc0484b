import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { acquirePasteLock, isPasteLocked, releasePasteLock } from './pasteLock.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

describe('the paste lock', () => {
  it('lets one paste in, and frees itself when it is forgotten', () => {
    const first = acquirePasteLock();
    expect([first > 0, acquirePasteLock()]).toEqual([true, 0]);
    vi.advanceTimersByTime(15_000);
    const second = acquirePasteLock(5000);
    expect(second).toBe(first + 1);
    releasePasteLock(first);
    expect(isPasteLocked()).toBe(true);
    releasePasteLock(second);
    expect(isPasteLocked()).toBe(false);
  });

  it('is not freed by the time limit of a paste that has ended', () => {
    releasePasteLock(acquirePasteLock());
    vi.advanceTimersByTime(10_000);
    const ticket = acquirePasteLock();
    vi.advanceTimersByTime(10_000);
    expect(isPasteLocked()).toBe(true);
    releasePasteLock(ticket);
  });
});
