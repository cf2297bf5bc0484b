// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { type Answers, installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { createExpansionSwitch } from './expansionSwitch.ts';

let store: ReturnType<typeof configureStore>;
let bridge: ReturnType<typeof installFakeBridge>;
let control: ReturnType<typeof createExpansionSwitch>;
let end = () => {};

const windows = { initialized: true, initializing: false, backgroundReady: true };
const ada: UserAccount = { id: 7, hotkey: 'Alt+X', triggersState: { activationMode: 'inline' } };

const signIn = (account: UserAccount) =>
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: account } });
const settle = () => vi.advanceTimersByTimeAsync(0);
const isOn = () => store.getState().generalReducer.watchResources;
const toggles = () => bridge.payloadsOf('applyWatchToggle');
const wish = () => localStorage.getItem('ZQactive');

/** A dashboard that has just come up for Ada. */
const open = async ({
  platform = 'linux' as NodeJS.Platform,
  wanted = false,
  answers = {} as Answers,
  account = ada,
} = {}) => {
  if (wanted) localStorage.setItem('ZQactive', 'true');
  bridge = installFakeBridge({ getSecondaryWindowsStatus: windows, ...answers }, { platform } as object);
  store = configureStore();
  signIn(account);
  control = createExpansionSwitch(store);
  end = control.start();
  await settle();
};
const click = async () => {
  void control.click(!isOn());
  await settle();
};

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
});
afterEach(() => {
  end();
  vi.useRealTimers();
});

test('switched on and off by the user, the main process and the next start know it', async () => {
  await open();
  expect(toggles()).toEqual([]);
  await click();
  expect([isOn(), wish()]).toEqual([true, 'true']);
  expect(toggles()).toEqual([
    {
      state: true,
      hotkey: 'Alt+X',
      triggersState: {
        activationMode: 'inline',
        resourceTrigger: true,
        previewResourceTrigger: true,
        aiEnhanceTrigger: true,
        aiSpeechTrigger: true,
      },
    },
  ]);
  await click();
  expect([isOn(), wish()]).toEqual([false, null]);
  expect(toggles().at(-1)).toEqual({ state: false });
});

test('comes back on after a restart, without having been off in between', async () => {
  await open({ wanted: true });
  expect(isOn()).toBe(true);
  expect(toggles()).toMatchObject([{ state: true }]);
});

test('stands where it will be, while the account and the windows for the snippets are on their way', async () => {
  let initialized = false;
  await open({
    wanted: true,
    account: {} as UserAccount,
    answers: {
      getSecondaryWindowsStatus: () => ({ ...windows, initialized }),
      requestSecondaryWindowsInit: () => new Promise<void>(() => {}),
    },
  });
  expect([isOn(), toggles()]).toEqual([true, []]);
  signIn(ada);
  initialized = true;
  bridge.emit('SecondaryWindowsInitStatus', { status: 'ready' });
  await settle();
  expect(toggles()).toHaveLength(1);
});

test('a window that never loads does not keep expansion off', async () => {
  const answers: Answers = {
    getSecondaryWindowsStatus: { ...windows, initialized: false },
    requestSecondaryWindowsInit: () => new Promise<void>(() => {}),
  };
  await open({ answers });
  await click();
  await vi.advanceTimersByTimeAsync(3000);
  expect(toggles()).toMatchObject([{ state: true }]);
});

test('tells the main process again only what has changed', async () => {
  await open({ wanted: true });
  signIn({ ...ada, fullName: 'Ada' });
  await settle();
  expect(toggles()).toHaveLength(1);
  signIn({ ...ada, hotkey: 'Alt+Y' });
  await settle();
  expect(toggles()).toMatchObject([{ hotkey: 'Alt+X' }, { hotkey: 'Alt+Y' }]);
});

test('arms again when the dashboard was away for a moment', async () => {
  await open({ wanted: true });
  end();
  bridge.messages.length = 0;
  control = createExpansionSwitch(store);
  end = control.start();
  await settle();
  expect(toggles()).toMatchObject([{ state: true }]);
});

test('each account brings its own AI commands, an account without any brings none', async () => {
  const command = { id: 1, command: 'Shorten', keybind: 'Alt+1', invokingImmediately: true, userId: 7 };
  const withCommands = { ...ada, aiCommands: [command] } as unknown as UserAccount;
  await open({ wanted: true, account: withCommands });
  const sent = () => bridge.payloadsOf('replaceAICommandList');
  expect(sent()).toEqual([
    [
      {
        id: 1,
        name: 'Shorten',
        keybinds: ['Alt+1'],
        command: 'Shorten',
        user_id: 7,
        invokingImediately: true,
        modelTier: 'rapid',
      },
    ],
  ]);
  signIn({ ...withCommands, hotkey: 'Alt+Y' });
  await settle();
  expect(sent()).toHaveLength(1);
  // Changed on another computer.
  signIn({ ...withCommands, aiCommands: [] });
  await settle();
  expect(sent().at(-1)).toEqual([]);
  signIn(withCommands);
  await settle();
  expect(sent()).toHaveLength(3);
  signIn({ ...withCommands, id: 8 });
  await settle();
  expect(sent()).toHaveLength(4);
  signIn({ id: 9 });
  await settle();
  expect(sent()).toHaveLength(4);
});

test('switched off while it still prepares, it stays off', async () => {
  let answer = (_: typeof windows) => {};
  await open();
  bridge.answers.getSecondaryWindowsStatus = () =>
    new Promise((resolve) => {
      answer = resolve;
    });
  await click();
  await click();
  answer(windows);
  await settle();
  expect(toggles()).toEqual([{ state: false }]);
});

test('a click on "off" leaves it on where it has come on by itself just before', async () => {
  await open({ wanted: true });
  void control.click(true);
  await settle();
  expect([isOn(), wish()]).toEqual([true, 'true']);
});

test('a sign-out leaves no wish behind', async () => {
  await open({ wanted: true });
  localStorage.removeItem('ZQactive');
  store.dispatch({ type: 'LOGOUT_REQUEST' });
  await settle();
  expect(wish()).toBeNull();
});

test('the tray switches it on, and never off', async () => {
  await open();
  bridge.emit('TurnOnRequest', { source: 'tray' });
  await settle();
  bridge.emit('TurnOnRequest', { source: 'tray' });
  await settle();
  expect(isOn()).toBe(true);
});

describe('on macOS', () => {
  let granted: boolean | null;
  const answers = { queryAccessibilityTrust: () => granted };
  const openMac = async (wanted = false) => {
    await open({ platform: 'darwin', wanted, answers });
    await vi.advanceTimersByTimeAsync(1300);
  };
  const isExplained = () => store.getState().modalReducer.opened;
  const closeGuide = () => store.dispatch({ type: 'TOGGLE_GLOBAL_MODAL', payload: { opened: false } });
  beforeEach(() => sessionStorage.clear());

  test('a missing permission is explained at the start and at each try, and keeps it off', async () => {
    granted = false;
    await openMac();
    expect(isExplained()).toBe(true);
    closeGuide();
    await click();
    expect([isOn(), wish(), isExplained()]).toEqual([false, null, true]);
    expect(toggles()).toEqual([]);
  });

  test('a permission taken away stops it until it is back', async () => {
    granted = true;
    await openMac(true);
    expect(isOn()).toBe(true);
    granted = false;
    await vi.advanceTimersByTimeAsync(2000);
    expect([isOn(), wish(), isExplained()]).toEqual([false, 'true', true]);
    expect(toggles().at(-1)).toEqual({ state: false });
    granted = true;
    await vi.advanceTimersByTimeAsync(2000);
    // The open guide switches it on, when the user says so.
    expect(isOn()).toBe(false);
    closeGuide();
    bridge.emit('PowerNotice', 'wake');
    await settle();
    expect(isOn()).toBe(true);
  });

  test('a permission that can not be read stops nothing, and the first answer decides', async () => {
    granted = null;
    await openMac(true);
    expect([isOn(), isExplained()]).toEqual([false, false]);
    granted = true;
    await vi.advanceTimersByTimeAsync(2000);
    expect(toggles()).toMatchObject([{ state: true }]);
    granted = null;
    await vi.advanceTimersByTimeAsync(4000);
    expect(isOn()).toBe(true);
  });
});

test('on Windows the hint about programs with more rights comes once', async () => {
  // Not before the tutorial, which has the newcomer's whole attention.
  await open({ platform: 'win32', answers: { checkSelfElevated: false } });
  await click();
  expect(store.getState().snackbarReducer.message).toBe('');
  end();
  const account = { ...ada, resourcesTutorial: true };
  await open({ platform: 'win32', answers: { checkSelfElevated: true }, account });
  await click();
  expect(store.getState().snackbarReducer.message).toBe('');
  bridge.answers.checkSelfElevated = false;
  await click();
  await click();
  expect(store.getState().snackbarReducer.message).toContain('privilege level');
  store.dispatch({ type: 'SET_SNACKBAR_SUCCESS', payload: { message: null } });
  await click();
  await click();
  expect(store.getState().snackbarReducer.message).toBeNull();
});

test('any screen may switch it by the flag alone', async () => {
  await open();
  await store.dispatch(appActions.toggleResourcesWatcher(true));
  await settle();
  expect(toggles()).toMatchObject([{ state: true }]);
});
