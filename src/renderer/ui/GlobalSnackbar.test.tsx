// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { configureStore } from '../dashboard/data/stores.ts';
import { toggleGlobalModal } from '../foundation/actions/modalActions.ts';
import { setSnackbarMessage } from '../foundation/actions/setSnackbarMessage.ts';
import type { SnackbarCall } from '../foundation/slices/snackbarReducer.ts';
import { installFakeBridge } from '../foundation/testing/fakeBridge.ts';
import { displayTime, GlobalSnackbar } from './GlobalSnackbar.tsx';
import { clearSnackbarForAction, OFF_REMINDER_STOP_ACTION } from './snackbarActions.ts';

let store: ReturnType<typeof configureStore>;
const show = (message: string, cta?: SnackbarCall) =>
  act(() => store.dispatch(setSnackbarMessage(message, 'info', cta)));
const shown = () => store.getState().snackbarReducer.message;

beforeEach(() => {
  store = configureStore();
  render(
    <Provider store={store}>
      <GlobalSnackbar />
    </Provider>,
  );
});
afterEach(cleanup);

test.each([
  ['0123456789', 2500],
  ['x'.repeat(100), 15_000],
  [['abc', 'x'.repeat(20)], 3600],
])('a message stays long enough to be read', (message, ms) => expect(displayTime(message)).toBe(ms));

test('a closed message can be shown again', async () => {
  show('Saved');
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect(shown()).toBeNull();
  await waitFor(() => expect(screen.queryByText('Saved')).toBeNull());
  show('Saved');
  screen.getByText('Saved');
});

test('its button leads to a screen', () => {
  show('Taken', { label: 'Change it', to: '/triggers' });
  fireEvent.click(screen.getByRole('button', { name: 'Change it' }));
  expect(window.location.hash).toBe('#/triggers');
  expect(shown()).toBeNull();
});

test.each([
  ['restart-as-admin', { restartAsAdmin: { ok: false, reason: 'declined' } }, /Restart cancelled/],
  ['restart-as-admin', {}, /Could not restart as Administrator/],
  ['restart-as-admin', { restartAsAdmin: { ok: true } }, null],
  ['mac-hook-relaunch', { relaunchMacHook: false }, /restart could not start/],
  ['mac-hook-relaunch', { relaunchMacHook: () => Promise.reject(new Error('gone')) }, null],
] as const)('what becomes of %s with %j', async (action, answers, outcome) => {
  installFakeBridge(answers as never);
  show('Blocked', { label: 'Restart', action });
  fireEvent.click(screen.getByRole('button', { name: 'Restart' }));
  await act(async () => {});
  if (outcome) expect(shown()).toMatch(outcome);
  else expect(shown()).toBeNull();
});

test('a message is taken back by what its button does', async () => {
  show('Failed');
  await act(() => store.dispatch(clearSnackbarForAction(OFF_REMINDER_STOP_ACTION)));
  expect(shown()).toBe('Failed');
  show('Still off', { label: 'Stop', action: OFF_REMINDER_STOP_ACTION });
  await act(() => store.dispatch(clearSnackbarForAction(OFF_REMINDER_STOP_ACTION)));
  expect(shown()).toBeNull();
});

test('what has been done does not lie over the dialog that opens next, but what went wrong does', async () => {
  const open = (opened: boolean) => act(() => store.dispatch(toggleGlobalModal({ opened })));
  show('Not saved');
  await open(true);
  expect(shown()).toBe('Not saved');
  await act(() => store.dispatch(setSnackbarMessage('Folder saved', 'success')));
  // From one dialog into another: the message is the first one's answer.
  await open(true);
  expect(shown()).toBe('Folder saved');
  await open(false);
  await open(true);
  expect(shown()).toBeNull();
});
