// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { GlobalModal } from '#renderer/ui/GlobalModal.tsx';
import type { InputAccessStatus, InputSetupResult } from '#shared/records.ts';
import { LinuxInputBanner } from './LinuxInputBanner.tsx';
import { offerInputSetup, openInputSetup } from './openInputSetup.ts';

vi.mock('canvas-confetti', () => ({ default: vi.fn() }));

const COMMAND = 'sudo sh "/tmp/setup.sh" "me"';
const DENIED: InputAccessStatus = {
  supported: true,
  ok: false,
  needed: true,
  state: 'keyboard_denied',
  command: COMMAND,
  agentLikely: true,
  nixos: false,
};
const GRANTED: InputAccessStatus = { ...DENIED, ok: true, needed: false, state: 'ok' };

let status: InputAccessStatus;
let result: InputSetupResult;
let store: ReturnType<typeof configureStore>;
let bridge: ReturnType<typeof installFakeBridge>;

beforeEach(() => {
  vi.useFakeTimers();
  sessionStorage.clear();
  status = DENIED;
  result = { ok: true, code: 0 };
  bridge = installFakeBridge({
    getInputAccessStatus: () => status,
    openInputSetup: () => result,
    writeClipboardText: () => ({ ok: true }),
  });
  store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7, resourcesTutorial: true } } });
  render(
    <Provider store={store}>
      <LinuxInputBanner />
      <GlobalModal />
    </Provider>,
  );
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const open = async () => {
  await act(() => store.dispatch(openInputSetup()));
  // The dialog's code is loaded for real.
  await vi.waitFor(async () => {
    await pass(10);
    expect(screen.queryByRole('dialog')?.textContent).toBeTruthy();
  }, 20_000);
  await pass();
};
const press = async (name: string | RegExp) => {
  fireEvent.click(screen.getByRole('button', { name }));
  await pass();
};
const snackbar = () => store.getState().snackbarReducer;
const isOpen = () => store.getState().modalReducer.opened;
const dialog = () => screen.getByRole('dialog').textContent;

test('the banner shows after two answers in a row that say so', async () => {
  await pass();
  expect(screen.queryByRole('alert')).toBeNull();
  await pass(5000);
  expect(screen.getByRole('alert').textContent).toMatch(/“input” group/);
  status = GRANTED;
  await pass(5000);
  expect(screen.queryByRole('alert')).toBeNull();
});

test('it says what will happen before it asks, and closes once the access is there', async () => {
  await open();
  expect(dialog()).toMatch(/“input” group.*\/dev\/uinput/);
  expect(dialog()).toContain(COMMAND);
  expect(bridge.payloadsOf('openInputSetup')).toEqual([]);
  await press('Copy command');
  expect(bridge.payloadsOf('writeClipboardText')).toEqual([COMMAND]);
  await press('Grant access');
  status = GRANTED;
  await pass(1000);
  expect(dialog()).toContain("You're all set!");
  await pass(2400);
  expect(isOpen()).toBe(true);
  await pass(200);
  expect(isOpen()).toBe(false);
  expect(snackbar().message).toBeNull();
});

test.each<[string, InputSetupResult, RegExp, RegExp]>([
  ['dismissed', { ok: false, declined: true, code: 126 }, /^No problem/, /card stays on your Dashboard/],
  ['refused', { ok: false, code: 127 }, /^Authorization was not granted/, /Authorization was not granted/],
  ['failed', { ok: false, code: 70 }, /exit 70/, /exit 70/],
  ['never shown', { ok: false, code: 'spawn_error' }, /^Couldn't open/, /sign out and back in/],
])('a question for the password that was %s', async (_, outcome, message, instruction) => {
  result = outcome;
  await open();
  await press('Grant access');
  expect(snackbar().message).toMatch(message);
  expect(screen.getByRole('status').textContent).toMatch(instruction);
});

test('without anything that could ask for the password it names the terminal first', async () => {
  status = { ...DENIED, state: 'uinput_denied', agentLikely: false, nixos: true };
  await open();
  expect(screen.getByRole('status').textContent).toMatch(/No authentication agent/);
  expect(dialog()).toContain('hardware.uinput.enable = true;');
});

test('who has the access already may run the setup again', async () => {
  status = GRANTED;
  await open();
  expect(dialog()).toContain("You're already set up");
  await pass(5000);
  expect(isOpen()).toBe(true);
  await press('Run setup again');
  expect(snackbar().message).toMatch(/^All done/);
  result = { ok: false, code: 1 };
  await press('Run setup again');
  expect(screen.getByRole('status').textContent).toMatch(/exit 1/);
});

test('expansion without the access offers the setup, until the user goes on without', async () => {
  await act(() => store.dispatch(offerInputSetup()));
  expect(isOpen()).toBe(true);
  await pass(10);
  await press(/^Continue without/);
  expect(isOpen()).toBe(false);
  expect(snackbar()).toMatchObject({ type: 'warning', message: expect.stringMatching(/^Without this/) });
  await act(() => store.dispatch(offerInputSetup()));
  expect(isOpen()).toBe(false);
});
