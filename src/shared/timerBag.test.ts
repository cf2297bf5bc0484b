import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { timerBag } from './timerBag.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('replaces a timer of the same name and ends all with the owner', () => {
  const bag = timerBag();
  const run = vi.fn();
  bag.after('save', 100, () => run('old'));
  bag.after('save', 100, () => run('new'));
  bag.after('other', 200, () => run('other'));
  vi.advanceTimersByTime(100);
  expect(run.mock.calls).toEqual([['new']]);
  bag.stopAll();
  vi.advanceTimersByTime(1000);
  expect(run).toHaveBeenCalledTimes(1);
});

it('never overlaps a repeated run that is still busy', async () => {
  const bag = timerBag();
  let finish = () => {};
  const run = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)));
  bag.every('poll', 10, run);
  await vi.advanceTimersByTimeAsync(50);
  expect(run).toHaveBeenCalledTimes(1);
  finish();
  await vi.advanceTimersByTimeAsync(10);
  expect(run).toHaveBeenCalledTimes(2);
  bag.stopAll();
});
