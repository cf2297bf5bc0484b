import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { unknownForegroundWindow } from '../ports/foregroundWindow.ts';
import { waitForForegroundToLeaveUs } from './foregroundWaits.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] }));
afterEach(() => void vi.useRealTimers());

/** Our window is in front until `leavesAt`. */
const waited = async (leavesAt: number | null, platform: NodeJS.Platform = 'win32') => {
  const started = performance.now();
  const windows = {
    ...unknownForegroundWindow,
    foregroundIsOurProcess: () => (leavesAt === null ? null : performance.now() - started < leavesAt),
  };
  const result = waitForForegroundToLeaveUs(windows, 0, 400, { platform });
  await vi.advanceTimersByTimeAsync(1000);
  return result;
};

test('answers as soon as another program is in front, and gives up in the end', async () => {
  expect(await waited(0)).toEqual({ left: true, ms: 0 });
  expect(await waited(40)).toEqual({ left: true, ms: 45 });
  expect(await waited(10_000)).toEqual({ left: false, ms: 405 });
});

test('does not wait where it cannot be told', async () => {
  expect(await waited(null)).toEqual({ left: null, ms: 0 });
  expect(await waited(10_000, 'linux')).toEqual({ left: null, ms: 0 });
});
