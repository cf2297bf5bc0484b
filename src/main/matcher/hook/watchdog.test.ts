import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { matcherRig } from '../matcherRig.fake.ts';
import { evaluateKeyboardBlocked, type KeyboardBlockedInput } from './evaluateKeyboardBlocked.ts';
import { createEvdevDeafSentinel } from './evdevDeafSentinel.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: 1_800_000_000_000 });
});
afterEach(() => {
  vi.useRealTimers();
});

const onWindows = (systemIdleSec = () => 5, ourWindowHasRealFocus = () => false) =>
  matcherRig({ snippets: [';sig'], deps: { platform: 'win32', systemIdleSec, ourWindowHasRealFocus } });

test('an enabled matcher that isn’t started starts at the next tick, its index with it', async () => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.matcher.stop();
  await rig.settle(3000);
  expect(rig.matcher.getDiagnostics()).toMatchObject({ started: true, indexSize: 1 });
  rig.type(';sig');
  await rig.settle();
  expect(rig.expansions).toHaveLength(1);
  rig.close();
});

describe('a forced re-initialisation', () => {
  test('attaches the hook anew, unless a key came since or a snippet is being pasted', async () => {
    const rig = onWindows();
    rig.type('a');
    const at = Date.now();
    await rig.settle(10);
    rig.matcher.forceReinitialize('resume', at);
    expect(rig.hook.starts).toBe(1);
    rig.matcher.forceReinitialize('resume', at + 5);
    expect(rig.hook.starts).toBe(2);
    rig.type(' ;sig');
    rig.matcher.forceReinitialize('resume');
    expect(rig.hook.starts).toBe(2);
    await rig.settle();
    expect(rig.expansions).toHaveLength(1);
    rig.close();
  });

  test('off Windows the native hook keeps running', () => {
    const rig = matcherRig();
    rig.matcher.forceReinitialize('resume');
    expect(rig.hook).toMatchObject({ starts: 1, listening: 1 });
    rig.close();
  });
});

test('a paste that never ends costs no later snippet', async () => {
  const rig = matcherRig({ snippets: [';sig'], pasteMs: 3_600_000 });
  rig.type(';sig');
  await rig.settle();
  rig.type('long '.repeat(20));
  await rig.settle(36_000);
  rig.type(' ;sig');
  await rig.settle();
  expect(rig.expansions).toHaveLength(2);
  rig.close();
});

describe('a hook that went deaf', () => {
  test('is restarted when the system saw a key that it did not', async () => {
    const rig = onWindows();
    rig.matcher.__testSimulateDeafHook();
    expect(rig.hook.listening).toBe(0);
    await rig.settle(3000);
    expect(rig.hook).toMatchObject({ listening: 1, starts: 2 });
    expect(rig.reported('inline_matcher_crashed')).toEqual([
      expect.objectContaining({ signal: 'raw_input' }),
    ]);
    expect(rig.reported('inline_matcher_recovered')).toHaveLength(1);
    rig.close();
  });

  test('is restarted at the second tick of silence while the user is active', async () => {
    const rig = onWindows();
    rig.type('a');
    await rig.settle(180_000);
    expect(rig.hook.starts).toBe(1);
    await rig.settle(6000);
    expect(rig.hook.starts).toBe(2);
    rig.close();
  });

  test.each([
    ['the user is away', () => 120, () => false],
    ['the user types in the program itself', () => 5, () => true],
  ])('is not suspected while %s', async (_what, idle, focus) => {
    const rig = onWindows(idle, focus);
    rig.type('a');
    await rig.settle(400_000);
    expect(rig.hook.starts).toBe(1);
    rig.close();
  });
});

test('a paste that never ended stops the matching for 30 seconds at most', async () => {
  const rig = matcherRig({ snippets: [';sig'], pasteMs: 3_600_000 });
  rig.type(';sig');
  await rig.settle(34_000);
  expect(rig.matcher.getDiagnostics()).toMatchObject({ pasteInFlight: false, suppressed: false });
  rig.close();
});

test('a hook that hears nothing at all on Linux is reported once', async () => {
  const rig = matcherRig();
  await rig.settle(60_000);
  expect(rig.reported('inline_matcher_no_events')).toEqual([
    expect.objectContaining({ sessionType: 'x11', hasDisplay: true, xwayland: false }),
  ]);
  rig.close();
});

describe('a hook blocked from its start', () => {
  const input: KeyboardBlockedInput = {
    hookSessionStartedAt: 1000,
    sessionKeydowns: 0,
    osCrossCheckEnabled: true,
    lastOsKeyboardActivityAt: 6000,
    sessionOsActivityReports: 6,
    firstSessionOsActivityAt: 2000,
    now: 21_001,
  };
  test.each<[string, Partial<KeyboardBlockedInput>, boolean]>([
    ['enough typing that it did not hear', {}, true],
    ['its grace has not passed', { now: 21_000 }, false],
    ['too short a time of typing', { lastOsKeyboardActivityAt: 5999 }, false],
    ['too few reports', { sessionOsActivityReports: 5 }, false],
    ['a key came', { sessionKeydowns: 1 }, false],
    ['all typing was earlier', { firstSessionOsActivityAt: 500, lastOsKeyboardActivityAt: 900 }, false],
    ['the system does not report', { osCrossCheckEnabled: false }, false],
    ['no session', { hookSessionStartedAt: 0 }, false],
  ])('%s', (_what, change, blocked) => {
    expect(evaluateKeyboardBlocked({ ...input, ...change }).blocked).toBe(blocked);
  });

  test('tells the user once, on Windows only', async () => {
    for (const [platform, times] of [
      ['win32', 1],
      ['darwin', 0],
    ] as const) {
      const rig = matcherRig({ deps: { platform, ourWindowHasRealFocus: () => true } });
      const blocked = vi.fn();
      rig.matcher.setOnKeyboardBlocked(blocked);
      rig.matcher.setOsCrossCheckEnabled(true);
      for (let report = 0; report < 10; report += 1) {
        await rig.settle(1000);
        rig.matcher.recordOsKeyboardActivity();
      }
      await rig.settle(30_000);
      expect(blocked).toHaveBeenCalledTimes(times);
      rig.close();
    }
  });
});

test('the helper is deaf when the dashboard sees keys that it did not, and that is told once', () => {
  const sentinel = createEvdevDeafSentinel();
  const at = 1000;
  sentinel.armForHelperSession(at);
  for (let keys = 0; keys < 8; keys += 1) sentinel.noteDomKeydown();
  expect(sentinel.evaluate(1, true, at + 19_999)).toBe(false);
  expect(sentinel.evaluate(0, true, at + 20_000)).toBe(false);
  expect(sentinel.evaluate(1, false, at + 20_000)).toBe(false);
  expect(sentinel.evaluate(1, true, at + 20_000)).toBe(true);
  expect(sentinel.evaluate(1, true, at + 25_000)).toBe(false);
  expect(sentinel.snapshot(at + 25_000)).toMatchObject({ suspected: true, silentSec: 25 });
  sentinel.noteEvdevKey(at + 26_000);
  expect(sentinel.isSuspected()).toBe(false);
  sentinel.disarm();
  sentinel.noteDomKeydown();
  expect(sentinel.snapshot()).toMatchObject({ armed: false, domSinceEvdevKey: 0 });
});
