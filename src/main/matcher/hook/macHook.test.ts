import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { culpritNameFromComm, mapIOHIDAccess, parseSecureInputPid } from '#main/ports/mac/macSecureInput.ts';
import { matcherRig } from '../matcherRig.fake.ts';
import { macTapSilentWhileUserActive } from './macProbes.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const openMac = (trust: { now: boolean | null }, secure = { now: false as boolean | null }) => {
  const rig = matcherRig({
    snippets: [';sig'],
    config: { enabled: false },
    deps: {
      platform: 'darwin',
      env: {},
      readMacTrust: () => trust.now,
      macSecureInput: {
        isSecureEventInputEnabled: () => secure.now,
        inputMonitoringAccess: () => 'denied',
        findSecureInputCulprit: async () => ({ pid: 7, name: 'Secret Notes' }),
      },
    },
  });
  const enable = () =>
    rig.matcher.setConfig({ enabled: true, expansionStyle: 'instant', expandOnPunctuation: false });
  return { ...rig, enable, status: rig.matcher.getMacHookStatus };
};

test('without the permission no hook is made, and it follows the grant by itself', async () => {
  const trust = { now: null as boolean | null };
  const mac = openMac(trust);
  mac.enable();
  expect(mac.status()).toMatchObject({ startDeferred: true, nativeHookStarted: false, trusted: null });
  trust.now = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect([mac.hook.starts, mac.matcher.getDiagnostics().macHookStartDeferred]).toEqual([0, true]);
  trust.now = true;
  mac.matcher.ensureNativeHookTrusted();
  await vi.advanceTimersByTimeAsync(0);
  expect(mac.status()).toMatchObject({ startDeferred: false, nativeHookStarted: true, trusted: true });
  mac.type(';sig');
  await mac.settle();
  expect(mac.expansions).toHaveLength(1);
  mac.close();
});

test('a hook that was there before the permission came back stays deaf: a restart is needed', async () => {
  const trust = { now: true };
  const mac = openMac(trust);
  const asked: string[] = [];
  mac.matcher.setOnMacHookRestartRequired((reason) => asked.push(reason));
  mac.enable();
  trust.now = false;
  mac.matcher.ensureNativeHookTrusted();
  expect(mac.hook.running).toBe(true);
  expect(mac.reported('mac_accessibility_revoked')).toHaveLength(1);
  trust.now = true;
  await vi.advanceTimersByTimeAsync(6000);
  expect(asked).toEqual(['accessibility_regranted']);
  expect(mac.status()).toMatchObject({ restartRequired: true, reason: 'accessibility_regranted' });
  mac.close();
});

test.each([
  ['a grant', false, 'tap_create_failed_after_grant', [0]],
  ['tries at 0, 1, 4 and 14 s', true, 'native_start_failed', [0, 1000, 4000, 14_000]],
])('a hook that can not be made is given up after %s', async (_, trustedBefore, reason, times) => {
  const trust = { now: trustedBefore };
  const mac = openMac(trust);
  const asked: string[] = [];
  mac.matcher.setOnMacHookRestartRequired((why) => asked.push(why));
  const began = Date.now();
  const tries: number[] = [];
  vi.spyOn(mac.hook, 'start').mockImplementation(() => {
    tries.push(Date.now() - began);
    throw new Error('no tap');
  });
  mac.enable();
  trust.now = true;
  // As the program does, which looks after the permission each second.
  for (let second = 0; second < 30; second += 1) {
    mac.matcher.ensureNativeHookTrusted();
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect([asked, tries]).toEqual([[reason], times]);
  mac.close();
});

test('typing that another program hides is told after three ticks, without a name that is nobody’s business', async () => {
  const secure = { now: true as boolean | null };
  const mac = openMac({ now: true }, secure);
  const told: unknown[] = [];
  mac.matcher.setOnMacSecureInput((app) => told.push(app));
  mac.enable();
  await vi.advanceTimersByTimeAsync(6500);
  expect(told).toEqual([]);
  await vi.advanceTimersByTimeAsync(9000);
  expect(told).toEqual(['Secret Notes']);
  expect(mac.reported('mac_secure_input_active')).toMatchObject([{ app: 'other', pidKnown: true }]);
  secure.now = false;
  await vi.advanceTimersByTimeAsync(3000);
  expect(mac.reported('mac_secure_input_cleared')).toHaveLength(1);
  mac.close();
});

test.each([
  [1, 200_000, 59, true],
  [1, 200_000, 60, false],
  [1, 200_000, -1, false],
  [1, 180_001, 0, false],
  [0, 200_000, 0, false],
])('last event at %d, now %d, idle for %d s: deaf is %s', (lastAnyEventAt, now, osIdleSec, deaf) => {
  const silence = { now, lastAnyEventAt, osIdleSec, silenceMs: 180_000, activeMaxS: 60 };
  expect(macTapSilentWhileUserActive(silence)).toBe(deaf);
});

test('what macOS answers is read as it is meant', () => {
  expect([0, 1, 2, 3].map(mapIOHIDAccess)).toEqual(['granted', 'denied', 'unknown', null]);
  expect(parseSecureInputPid('| "kCGSSessionSecureInputPID" = 412')).toBe(412);
  expect([parseSecureInputPid('"kCGSSessionSecureInputPID"=0'), parseSecureInputPid('')]).toEqual([
    null,
    null,
  ]);
  const names = ['/Applications/Secret Notes.app/Contents/MacOS/x\n', '/usr/sbin/agent', 'agent', ' '];
  expect(names.map(culpritNameFromComm)).toEqual(['Secret Notes', 'agent', 'agent', null]);
});
