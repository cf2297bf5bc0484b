// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { GlobalModal } from '#renderer/ui/GlobalModal.tsx';
import { MacA11yNotice } from './MacA11yBanner.tsx';
import { wasA11yModalDeclined } from './macA11yFlags.ts';
import { openAccessibilityModal } from './openAccessibilityModal.ts';

vi.mock('canvas-confetti', () => ({ default: vi.fn() }));

let granted: boolean | null;
let store: ReturnType<typeof configureStore>;
let bridge: ReturnType<typeof installFakeBridge>;

const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const dialog = () => screen.getByRole('dialog').textContent;
const press = async (name: string) => {
  fireEvent.click(screen.getByRole('button', { name }));
  await pass();
};
const general = () => store.getState().generalReducer;

beforeEach(async () => {
  vi.useFakeTimers();
  sessionStorage.clear();
  granted = false;
  const answers = { queryAccessibilityTrust: () => granted, relaunchMacHook: false };
  bridge = installFakeBridge(answers, { platform: 'darwin' });
  store = configureStore();
  render(
    <Provider store={store}>
      <MacA11yNotice />
      <GlobalModal />
    </Provider>,
  );
  act(() => void openAccessibilityModal(store));
  await vi.waitFor(async () => {
    await pass(10);
    expect(dialog()).toContain('Accessibility is the one step left');
  }, 20_000);
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('it leads to the settings, notices the grant, and switches expansion on', async () => {
  await press('Show me the steps');
  expect(dialog()).toContain('Privacy & Security');
  await press('Open Accessibility Settings');
  expect(bridge.payloadsOf('openAccessibilityMenu')).toHaveLength(1);
  expect(store.getState().snackbarReducer.message).toContain('is turned off');
  granted = true;
  await pass(1000);
  expect(dialog()).toContain("You're all set!");
  expect(store.getState().snackbarReducer.message).toBeNull();
  await press("Let's Begin");
  expect(store.getState().modalReducer).toMatchObject({ opened: false, data: { start: true } });
  expect(general()).toMatchObject({ watchResources: true, macA11yGateResolved: true });
});

test('a notice counts at once; a permission that goes again leads back', async () => {
  granted = true;
  act(() => bridge.emit('macAccessibilityChanged', true));
  expect(dialog()).toContain("You're all set!");
  granted = false;
  await pass(1000);
  expect(dialog()).toContain('Accessibility is the one step left');
});

test('the user may go on without it', async () => {
  await press('Not working?');
  expect(dialog()).toContain('sudo tccutil reset Accessibility com.tandrivel.raradi');
  await press('Continue without expansion or shortcuts');
  expect(store.getState().modalReducer.opened).toBe(false);
  expect(general()).toMatchObject({ watchResources: false, macA11yGateResolved: true });
  expect(wasA11yModalDeclined()).toBe(true);
});

test('a deaf keyboard hook asks for a restart, and says when that fails', async () => {
  act(() => bridge.emit('MacHookRestartNotice', { reason: 'accessibility_regranted' }));
  expect(dialog()).toContain('Accessibility is the one step left');
  granted = true;
  await pass(1000);
  expect(dialog()).toContain('needs a restart');
  await press('Restart Tandrivel Raradi');
  expect(store.getState().snackbarReducer.message).toMatch(/^The restart could not start/);
});

test.each([
  [null, false, null],
  [true, false, null],
  [true, true, /stopped receiving your keystrokes/],
  [false, true, /is off in macOS/],
])('the banner with the permission %s and a restart due: %s', async (access, restart, text) => {
  act(() => void store.dispatch({ type: 'TOGGLE_GLOBAL_MODAL', payload: { opened: false } }));
  act(() => void store.dispatch({ type: 'SET_MAC_ACCESSIBILITY_GRANTED', payload: access }));
  if (restart) act(() => bridge.emit('MacHookRestartNotice', { reason: 'x' }));
  const alert = screen.queryByRole('alert', { hidden: true });
  if (text) expect(alert?.textContent).toMatch(text);
  else expect(alert).toBeNull();
});
