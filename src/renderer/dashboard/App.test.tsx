// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  getSpeechCreditSelection,
  setSpeechCreditSelection,
  speechIdentity,
} from '../credits/speechCreditSource.ts';
import type { UserAccount } from '../foundation/account.ts';
import { resourceSyncService } from '../foundation/sync/resourceSyncService.ts';
import { installFakeBridge } from '../foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '../foundation/testing/fakeServer.ts';
import App from './App.tsx';
import { configureStore } from './data/stores.ts';
import type { EventListener } from './frame/events/openEventStream.ts';

/** Of the stream that is open; null, when none is. */
let stream: EventListener | null = null;
vi.mock('./frame/events/openEventStream.ts', () => ({
  openEventStream: (_url: string, _headers: object, listener: EventListener) => {
    stream = listener;
    return () => {
      stream = null;
    };
  },
}));

const account: UserAccount = {
  id: 7,
  email: 'ada@example.org',
  fullName: 'Ada',
  theme: 'light',
  roles: ['ROLE_USER'],
  telemetryConsent: 'denied',
  // Else the tutorial hides the page once it is loaded.
  resourcesTutorial: true,
};

let bridge: ReturnType<typeof installFakeBridge>;
let answer: FakeAnswer;
let asked: string[];
const open = () => {
  const store = configureStore();
  render(
    <Provider store={store}>
      <MemoryRouter>
        <App />
      </MemoryRouter>
    </Provider>,
  );
  return store;
};

beforeEach(() => {
  localStorage.clear();
  localStorage.setItem('accessToken', 'token');
  localStorage.setItem('id', '7');
  localStorage.setItem('email', 'ada@example.org');
  bridge = installFakeBridge({
    getSecondaryWindowsStatus: { initialized: true, initializing: false, backgroundReady: true },
  });
  answer = { body: { data: account } };
  asked = [];
  installFakeServer(({ path }) => {
    asked.push(path);
    return path === '/secured/users/7' ? answer : { body: { data: [] } };
  });
  vi.spyOn(resourceSyncService, 'requestSync').mockResolvedValue(null);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

test('the main process first hears that nobody is signed in, then of the account', async () => {
  open();
  await screen.findByRole('navigation');
  const profiles = bridge.payloadsOf('syncSessionProfile');
  expect(profiles[0]).toEqual({});
  expect(profiles.at(-1)).toMatchObject(account);
  expect(document.documentElement.className).toBe('light');
});

test('a new language stays with the main process when the account changes later', async () => {
  answer = { body: { data: { ...account, language: 'en' } } };
  const store = open();
  await screen.findByRole('navigation');
  act(() => bridge.emit('broadcastLocaleChange', 'fr'));
  const saved = { data: { data: { tutorialDone: true } } };
  act(() => void store.dispatch({ type: 'UPDATE_USER_PROP_SUCCESS', payload: saved }));
  expect(bridge.payloadsOf('syncSessionProfile').at(-1)).toMatchObject({
    language: 'fr',
    tutorialDone: true,
  });
});

test('on a screen without the header the program goes on as on any other', async () => {
  const employee = { ...account, companyId: 3 };
  answer = { body: { data: employee } };
  const store = open();
  await screen.findByRole('navigation');
  await waitFor(() => expect(stream).not.toBeNull());
  const before = stream;
  act(() => bridge.emit('MenuRedirect', '/notices-and-acknowledgements'));
  await waitFor(() => expect(screen.queryByRole('navigation')).toBeNull());

  // The same stream still: a new one would have missed what came meanwhile.
  expect(stream).toBe(before);
  act(() => stream?.event('whisper_enabled_status_updated', '{"whisperEnabled":false}'));
  expect(store.getState().settings.whisperEnabled).toBe(false);

  act(() => bridge.emit('TurnOnRequest', { source: 'tray' }));
  await waitFor(() => expect(bridge.payloadsOf('applyWatchToggle').at(-1)).toMatchObject({ state: true }));
  act(() => bridge.emit('SuggestFlagsNotice', { recall: false }));
  await waitFor(() =>
    expect(bridge.payloadsOf('applySuggestConfig').at(-1)).toMatchObject({ recall: false }),
  );

  // Both sides had nothing to spend; now the company has.
  setSpeechCreditSelection({ ...speechIdentity(employee), billingOwner: 'user' });
  act(() => bridge.emit('CreditsState', { companyAiSpeechCredits: 60 } as never));
  await waitFor(() => expect(getSpeechCreditSelection(employee).billingOwner).toBe('company'));

  const captured = { resourceKeyIdentifier: 'sig', oldClipboard: '', captureSeq: 1 };
  act(() => bridge.emit('ExecuteResourceRequest', captured as never));
  await waitFor(() => expect(asked).toContain('/secured/execute-resource'));
}, 30_000);

test('an account that can not be loaded may be loaded again, or left for good', async () => {
  const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  answer = { status: 400 };
  open();
  fireEvent.click(await screen.findByRole('button', { name: 'Reload' }));
  expect(reload).toHaveBeenCalledOnce();

  fireEvent.click(screen.getByRole('button', { name: 'Logout' }));
  await waitFor(() => expect(reload).toHaveBeenCalledTimes(2));
  expect(localStorage).toHaveLength(0);
  expect(bridge.payloadsOf('applyWatchToggle')).toEqual([{ state: false, force: true }]);
  expect(bridge.names()).toContain('clearResourceCache');
});

test('keys typed into the window are reported, not more than twice a second', async () => {
  open();
  const beats = () => bridge.payloadsOf('sendKeydownHeartbeat').length;
  const now = vi.spyOn(performance, 'now').mockReturnValue(10_000);
  fireEvent.keyDown(document.body, { key: 'Shift' });
  fireEvent.keyDown(document.body, { key: 'a', repeat: true });
  expect(beats()).toBe(0);
  fireEvent.keyDown(document.body, { key: 'a' });
  now.mockReturnValue(10_300);
  fireEvent.keyDown(document.body, { key: 'b' });
  expect(beats()).toBe(1);
  now.mockReturnValue(10_500);
  fireEvent.keyDown(document.body, { key: 'c' });
  expect(beats()).toBe(2);
});

test('a hotkey that the system refuses is named', async () => {
  const store = open();
  await screen.findByRole('navigation');
  const failure = { hotkey: 'Ctrl+K', isWayland: true, isPureWayland: false };
  act(() => bridge.emit('HotkeyRegistrationFailure', failure as never));
  expect(String(store.getState().snackbarReducer.message)).toContain(
    "couldn't be registered on your Wayland",
  );
  expect(localStorage.getItem('linuxPureWayland')).toBe('false');

  act(() => bridge.emit('HotkeyRegistrationFailure', { hotkey: 'Ctrl+K', taken: true } as never));
  await waitFor(() => screen.getByText(/Your resource shortcut "Ctrl\+K" could not be registered/));
});
