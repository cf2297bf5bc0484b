import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { connectPages } from '#main/pages.ts';
import { readRelaunchNotice, relaunchArgs } from './relaunchNotice.ts';
import { createTrustMonitor } from './trustMonitor.ts';
import { createMacTrustReader } from './trustReader.ts';
import { decideOnTrustTick, NO_RETRY } from './trustTick.ts';

vi.mock('electron', () => ({ systemPreferences: {} }));
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('for a second after a change the answer from before holds', () => {
  let now = 5000;
  let answer: unknown = true;
  const reader = createMacTrustReader(
    () => answer,
    () => now,
  );
  expect(reader.read()).toBe(true);
  answer = false;
  reader.noteNotification();
  now += 999;
  expect(reader.read()).toBe(true);
  now += 1;
  expect(reader.read()).toBe(false);
  answer = 'odd';
  expect([reader.read(), reader.state().last]).toEqual([null, false]);
});

const tick = {
  now: 0,
  permissionRetry: NO_RETRY,
  trusted: true,
  prevTrusted: true as boolean | null,
  helperNeedsPermission: false,
  helperAlive: false,
  respawnScheduled: false,
  matcherTapLive: true,
};

test.each([
  [{ prevTrusted: null }, 'initial', []],
  [{}, 'unchanged', []],
  [{ prevTrusted: false }, 'granted', []],
  [{ trusted: false }, 'revoked', ['relaunchApp']],
  [{ trusted: false, matcherTapLive: false, helperAlive: true }, 'revoked', ['killHelper']],
  [{ trusted: false, prevTrusted: false }, 'unchanged', []],
  [{ helperNeedsPermission: true }, 'unchanged', ['respawnHelper']],
  [{ helperNeedsPermission: true, respawnScheduled: true }, 'unchanged', []],
  [{ helperNeedsPermission: true, helperAlive: true }, 'unchanged', []],
])('a tick with %j is "%s" and leads to %j', (change, transition, actions) => {
  const decision = decideOnTrustTick({ ...tick, ...change });
  expect(decision.transition).toBe(transition);
  const done = (['relaunchApp', 'killHelper', 'respawnHelper'] as const).filter((action) => decision[action]);
  expect(done).toEqual(actions);
});

test('a helper that needs the permission gets six tries, ever further apart', () => {
  const starts: number[] = [];
  let permissionRetry = NO_RETRY;
  for (let now = 0; now < 300_000; now += 1000) {
    const decision = decideOnTrustTick({ ...tick, now, permissionRetry, helperNeedsPermission: true });
    permissionRetry = decision.permissionRetry;
    if (decision.respawnHelper) starts.push(now / 1000);
  }
  expect(starts).toEqual([0, 2, 6, 14, 30, 62]);
  expect(decideOnTrustTick({ ...tick, permissionRetry, trusted: false }).permissionRetry).toEqual(NO_RETRY);
});

test('the reason of a relaunch travels in the command line, and nothing else does', () => {
  expect(readRelaunchNotice(relaunchArgs('accessibility_revoked', 'silent'))).toEqual({
    relaunchedBecause: 'accessibility_revoked',
    relaunchedVia: 'silent',
  });
  const odd = ['--a11y-relaunch-reason=Accessibility Revoked!', `--a11y-relaunch-via=${'x'.repeat(50)}`];
  expect(readRelaunchNotice(odd)).toEqual({
    relaunchedBecause: 'ccessibilityevoked',
    relaunchedVia: 'x'.repeat(40),
  });
  expect(readRelaunchNotice(['--hidden'])).toEqual({ relaunchedBecause: null, relaunchedVia: null });
});

test('a revocation restarts the program once, and goes on when that fails', async () => {
  const told: unknown[] = [];
  const end = connectPages((_to, _name, payload) => told.push(payload));
  let trusted: boolean | null = true;
  let heard = () => {};
  const relaunch = vi.fn(async () => false);
  const ensureNativeHookTrusted = vi.fn();
  const monitor = createTrustMonitor({
    matcher: { getMacHookStatus: () => ({ nativeHookStarted: true }) as never, ensureNativeHookTrusted },
    helper: {
      isNeeded: () => false,
      isAlive: () => false,
      isRespawnScheduled: () => false,
      release() {},
      forgetAttempts() {},
      start() {},
    },
    readTrust: () => trusted,
    noteNotification() {},
    onNotification: (listener) => {
      heard = listener;
    },
    isQuitting: () => false,
    relaunch,
  });
  monitor.start();
  await vi.advanceTimersByTimeAsync(2000);
  expect([told, ensureNativeHookTrusted.mock.calls.length]).toEqual([[true], 2]);
  trusted = null;
  await vi.advanceTimersByTimeAsync(1000);
  trusted = false;
  heard();
  await vi.advanceTimersByTimeAsync(3000);
  expect(relaunch.mock.calls).toEqual([['accessibility_revoked', 'notified']]);
  expect(told).toEqual([true, false]);
  trusted = true;
  await vi.advanceTimersByTimeAsync(1000);
  expect(told).toEqual([true, false, true]);
  monitor.stop();
  end();
});
