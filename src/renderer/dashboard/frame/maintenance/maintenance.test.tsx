// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setMaintenanceWindow } from '#renderer/dashboard/data/maintenanceActions.ts';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import type { MaintenanceWindow } from '#renderer/foundation/slices/maintenanceReducer.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { MaintenanceBanner } from './MaintenanceBanner.tsx';
import { countdownTo, phaseOf } from './maintenancePhase.ts';

const NOW = Date.parse('2026-03-01T12:00:00Z');
const MINUTE = 60_000;
const windowAt = (startInMs: number, changes: Partial<MaintenanceWindow> = {}): MaintenanceWindow => ({
  id: 1,
  status: 'scheduled',
  scheduledStartAt: new Date(NOW + startInMs).toISOString(),
  etaMinutes: 10,
  message: 'New disks',
  ...changes,
});

test.each([
  [windowAt(1), null, 'scheduled'],
  [windowAt(0), null, 'active'],
  [windowAt(-30 * MINUTE + 1), null, 'active'],
  [windowAt(-30 * MINUTE), null, 'safety-clear'],
  [windowAt(0, { scheduledStartAt: 'soon' }), null, 'active'],
  [windowAt(1), NOW, 'recovered'],
  [null, null, null],
])('%j, back since %s: %s', (window, since, phase) => expect(phaseOf(window, since, NOW)).toBe(phase));

test.each([
  [125_000, '2:05'],
  [3_600_000, '60:00'],
  [-1, '0:00'],
])('%i ms are %s', (ms, text) => expect(countdownTo(new Date(NOW + ms).toISOString(), NOW)).toBe(text));

let current: MaintenanceWindow | null;
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const open = async () => {
  const store = configureStore();
  render(
    <Provider store={store}>
      <MaintenanceBanner />
    </Provider>,
  );
  await pass(1);
  return store;
};
const dismiss = () => fireEvent.click(screen.getByRole('button', { name: 'Dismiss maintenance notice' }));
const text = () => screen.queryByRole('status')?.textContent ?? '';

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  current = null;
  installFakeServer(() => ({ body: { window: current } }));
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('a notice that was dismissed comes back when the maintenance begins, and ends with good news', async () => {
  const store = await open();
  expect(text()).toBe('');
  act(() => void store.dispatch(setMaintenanceWindow(windowAt(125_000))));
  await pass(5000);
  expect(text()).toContain('Scheduled maintenance in 2:00');
  expect(text()).toContain('New disks');
  dismiss();
  expect(text()).toBe('');
  current = windowAt(125_000);
  await pass(121_000);
  expect(text()).toContain('Maintenance in progress');
  dismiss();
  expect(text()).toBe('');
  // Nobody announces the end to a window whose line was cut: it asks.
  current = null;
  await pass(31_000);
  expect(text()).toContain("We're back online");
  expect(screen.queryByRole('button')).toBeNull();
  await pass(6000);
  expect(text()).toBe('');
  expect(document.body.className).toBe('');
});

test('what runs already is shown after a start, and clears itself without news', async () => {
  current = windowAt(-MINUTE, { status: 'active' });
  await open();
  expect(text()).toContain('Maintenance in progress');
  installFakeServer(() => 'ERR_NETWORK');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await pass(28 * MINUTE);
  expect(text()).toContain('Maintenance in progress');
  await pass(MINUTE + 2000);
  expect(text()).toContain("We're back online");
});
