// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { OFF_REMINDER_STOP_EVENT } from '#renderer/ui/snackbarActions.ts';
import { ExpansionSwitch } from '../switch/ExpansionSwitch.tsx';
import { ExpansionControl } from '../switch/expansionControl.ts';
import { OffReminder } from './OffReminder.tsx';

let store: ReturnType<typeof configureStore>;
let bridge: ReturnType<typeof installFakeBridge>;
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const configured = () => bridge.payloadsOf('configureOffReminder') as Record<string, unknown>[];
const dialog = () => screen.queryByRole('dialog', { name: 'Tandrivel Raradi is OFF' });
const flip = async () => {
  fireEvent.click(screen.getByRole('switch', { hidden: true }));
  await pass();
};

const open = async (triggersState = {}) => {
  store = configureStore();
  store.dispatch({
    type: 'GET_USER_SUCCESS',
    payload: { data: { id: 7, hotkey: 'Alt+X', triggersState } },
  });
  render(
    <Provider store={store}>
      <ExpansionControl>
        <ExpansionSwitch />
        <OffReminder />
      </ExpansionControl>
    </Provider>,
  );
  await pass(2000);
};

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  sessionStorage.clear();
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  const windows = { initialized: true, initializing: false, backgroundReady: true };
  bridge = installFakeBridge({ configureOffReminder: ({ on }) => on, getSecondaryWindowsStatus: windows });
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a start with expansion off says so once a day, and switches it on', async () => {
  await open({
    activationMode: 'inline',
    inlineExpansionStyle: 'delimiter',
    inlineExpandOnPunctuation: true,
  });
  expect(bridge.payloadsOf('showOffLaunchNotice')).toHaveLength(1);
  expect(configured().at(-1)).toMatchObject({
    on: true,
    how: 'delimiter',
    punctuation: true,
    hotkey: 'Alt+X',
  });
  fireEvent.click(screen.getByRole('button', { name: 'Turn on' }));
  await pass(1000);
  expect(store.getState().generalReducer.watchResources).toBe(true);
  expect(dialog()).toBeNull();
  cleanup();
  localStorage.removeItem('ZQactive');
  sessionStorage.clear();
  await open();
  expect(dialog()).toBeNull();
});

test('a question that was answered elsewhere stays away when the user switches off', async () => {
  await open();
  expect(dialog()).not.toBeNull();
  act(() => bridge.emit('TurnOnRequest', { source: 'off_reminder' }));
  await pass(1000);
  expect(dialog()).toBeNull();
  await flip();
  await pass(1000);
  expect(store.getState().generalReducer.watchResources).toBe(false);
  expect(dialog()).toBeNull();
});

test('"Not now" gives ten minutes, a typed trigger counts as a notice', async () => {
  await open();
  fireEvent.click(screen.getByRole('button', { name: 'Not now' }));
  await pass();
  expect(configured().at(-1)).toMatchObject({ snoozedUntil: Date.now() + 600_000 });
  const at = Date.now() - 5;
  bridge.emit('OffReminderTyped', { notified: false, at });
  bridge.emit('OffReminderTyped', { notified: true, at });
  await pass();
  expect(configured().at(-1)).toMatchObject({ notified: [at] });
});

test('whoever switches off reads once what is still heard, and may end it there', async () => {
  const server = installFakeServer(() => ({ body: { data: { triggersState: { offReminder: false } } } }));
  localStorage.setItem('ZQactive', 'true');
  await open();
  expect(dialog()).toBeNull();
  await flip();
  const { message, cta } = store.getState().snackbarReducer;
  expect([message, cta?.label]).toEqual([
    expect.stringContaining('still recognizes'),
    "Don't remind me again",
  ]);
  expect(configured().at(-1)).toMatchObject({
    on: true,
    quietFrom: Date.now(),
    quietUntil: Date.now() + 1_800_000,
  });
  await flip();
  expect(store.getState().snackbarReducer.message).toBeNull();
  expect(configured().at(-1)).toMatchObject({ quietFrom: 0 });
  await flip();
  expect(store.getState().snackbarReducer.message).toBeNull();

  window.dispatchEvent(new Event(OFF_REMINDER_STOP_EVENT));
  await pass(100);
  expect(server.requests.at(-1)?.body).toEqual({ triggersState: { offReminder: false } });
  expect(store.getState().snackbarReducer.message).toContain('reminders are turned off');
  expect(configured().at(-1)).toMatchObject({ on: false });
});
