// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { installFakeBridge } from '../testing/fakeBridge.ts';
import type { AnalyticsClient, AnalyticsSetup } from './analyticsClient.ts';
import { createProductTelemetry } from './productTelemetry.ts';

let calls: string[] = [];
let captured: [string, Record<string, unknown>][] = [];
let setup: AnalyticsSetup | null = null;
let registered: Record<string, unknown> = {};

const client: AnalyticsClient = {
  register: (properties) => void Object.assign(registered, properties),
  identify: (userId) => void calls.push(`identify ${userId}`),
  capture: (event, properties) => void captured.push([event, properties]),
  keepStateIn: (persistence) => void calls.push(persistence),
  reset() {
    calls.push('reset');
    registered = {};
  },
  optOut: () => void calls.push('opt out'),
  optIn: () => void calls.push('opt in'),
  clearOptState: () => void calls.push('clear'),
};
const start = vi.fn(async (choose: () => AnalyticsSetup | null) => {
  setup = choose();
  return setup && client;
});
const open = (projectKey = 'key') =>
  createProductTelemetry({ projectKey, endpoint: 'http://telemetry', start });
const settled = () => new Promise((resolve) => setTimeout(resolve));
const events = () => captured.map(([event]) => event);

beforeEach(() => {
  localStorage.clear();
  installFakeBridge();
  calls = [];
  captured = [];
  setup = null;
  start.mockClear();
});

test('a refusal, a missing key, the global switch and tests keep the library from being loaded', async () => {
  open('').autoInitTelemetry(null);
  localStorage.setItem('telemetryOptOut', 'true');
  const refused = open();
  const { getTelemetryConsent } = await import('./telemetryConsent.ts');
  expect(getTelemetryConsent()).toBe('denied');
  refused.autoInitTelemetry(getTelemetryConsent());
  refused.track('anything');
  localStorage.clear();
  localStorage.setItem('posthogGloballyDisabled', 'true');
  open().autoInitTelemetry(null);
  localStorage.clear();
  installFakeBridge({}, { telemetryMutedForTests: true });
  open().autoInitTelemetry('granted');
  await settled();
  expect(start).not.toHaveBeenCalled();
  expect(captured).toEqual([]);
});

test('a refusal while the library loads still counts', async () => {
  start.mockImplementationOnce(async (choose) => {
    await settled();
    return choose() && client;
  });
  const telemetry = open();
  telemetry.autoInitTelemetry(null);
  telemetry.track('early');
  telemetry.syncTelemetryConsent('denied');
  await settled();
  await settled();
  telemetry.track('late');
  expect(start).toHaveBeenCalledOnce();
  expect(captured).toEqual([]);
});

test('unanswered consent reports without a name and without a trace on the disk', async () => {
  const telemetry = open();
  telemetry.autoInitTelemetry(null);
  telemetry.identifyUser(7, { email: 'a@b.c' });
  telemetry.trackPageview('file:///home/ada/index.html#/teams/12?q=x');
  await settled();
  expect(setup).toMatchObject({ persistence: 'memory', optedOut: false });
  expect(captured).toEqual([['$pageview', { $current_url: '/teams/:id', route: '/teams/:id' }]]);
  expect(calls).toEqual(['clear']);
  expect(localStorage).toHaveLength(0);
  calls = [];

  telemetry.syncTelemetryConsent('granted');
  telemetry.identifyUser(7);
  expect(calls).toEqual(['opt in', 'localStorage+cookie', 'identify 7']);
  expect(localStorage.getItem('zq_first_boot_at')).not.toBeNull();
});

test('a refusal in any window ends the reports and wipes what the library has kept', async () => {
  const telemetry = open();
  telemetry.syncTelemetryConsent('granted');
  await settled();
  localStorage.setItem('ph_key_posthog', 'x');
  localStorage.setItem('theme', 'dark');
  telemetry.applyConsentFromStorage({ key: 'telemetryConsent', newValue: 'denied' });
  telemetry.track('late');
  expect(calls.slice(-2)).toEqual(['reset', 'opt out']);
  expect(captured).toEqual([]);
  expect(localStorage.getItem('ph_key_posthog')).toBeNull();
  expect(localStorage.getItem('theme')).toBe('dark');

  telemetry.applyConsentFromStorage({ key: 'telemetryConsent', newValue: 'granted' });
  telemetry.track('again');
  expect(events()).toEqual(['again']);
  expect(registered).toMatchObject({ app_version: '1.2.3', is_new_install: false });
});

test('a refusal that the library still remembers ends with the next consent', async () => {
  const telemetry = open();
  telemetry.autoInitTelemetry('denied');
  telemetry.syncTelemetryConsent('granted');
  telemetry.track('early');
  await settled();
  expect(calls).toEqual(['opt in']);
  expect(events()).toEqual(['early']);
});

test('the global switch stops a running page and lets it go on', async () => {
  const telemetry = open();
  telemetry.autoInitTelemetry(null);
  await settled();
  expect(telemetry.enableTelemetryGlobally()).toBe(false);
  telemetry.disableTelemetryGlobally();
  telemetry.track('late');
  expect(captured).toEqual([]);
  const next = open();
  next.autoInitTelemetry(null);
  expect(next.enableTelemetryGlobally()).toBe(true);
  await settled();
  next.track('again');
  expect(events()).toEqual(['again']);
});

test('the next user after a sign-out is nobody known', async () => {
  const telemetry = open();
  telemetry.syncTelemetryConsent('granted');
  await settled();
  calls = [];
  telemetry.resetTelemetry();
  expect(calls).toEqual(['memory', 'reset', 'clear']);
  expect(localStorage.getItem('telemetryConsent')).toBeNull();
});

test('the main process may report once somebody takes it and somebody sends it', async () => {
  const bridge = installFakeBridge();
  const telemetry = open();
  telemetry.markMainTelemetryReceiverReady();
  expect(bridge.names()).toEqual([]);
  telemetry.autoInitTelemetry(null);
  await settled();
  expect(bridge.names()).toEqual(['markTelemetryReady', 'readOsRelease']);
});

test('names of pressed things are cleaned', async () => {
  const telemetry = open();
  telemetry.autoInitTelemetry(null);
  await settled();
  for (const name of ['save now!', '!!', '', 'a'.repeat(200)]) telemetry.trackProductUi(name);
  expect(events()).toEqual(['ui.save_now_', 'ui.__', `ui.${'a'.repeat(100)}`]);
});
