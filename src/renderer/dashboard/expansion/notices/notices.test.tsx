// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import type { NoticePayload } from '#shared/messages.ts';
import { ElevatedTarget } from './ElevatedTarget.tsx';
import ExpansionNotices from './ExpansionNotices.tsx';

const AudioContext = vi.fn(() => {
  throw new Error('no output');
});
let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let answer: FakeAnswer;
let store: ReturnType<typeof configureStore>;
let hasFocus: boolean;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('AudioContext', AudioContext);
  AudioContext.mockClear();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(document, 'hasFocus').mockImplementation(() => hasFocus);
  hasFocus = false;
  localStorage.clear();
  authService.authenticate({ id: 7, email: 'a@b.c', accessToken: 'token', refresh_token: 'r' });
  bridge = installFakeBridge();
  answer = {};
  server = installFakeServer(() => answer);
  store = configureStore();
  open({});
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const open = (settings: object) => {
  cleanup();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7, ...settings } } });
  render(
    <Provider store={store}>
      <ExpansionNotices />
      <ElevatedTarget />
    </Provider>,
  );
};
const snackbar = () => store.getState().snackbarReducer;
const outside = () => bridge.payloadsOf('showOsNotification') as { message: string }[];
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const abort = (reason: NoticePayload<'TriggerAbortNotice'>['reason'], more = {}) =>
  bridge.emit('TriggerAbortNotice', { reason, hotkey: 'F8', ...more });

test('the hotkey in an own window explains itself once in a while, until a snippet has expanded', () => {
  abort('NO_KNOWN_TRIGGER', { ourWindowFocused: true });
  expect(snackbar()).toMatchObject({
    type: 'info',
    message: expect.stringMatching(/inside Tandrivel Raradi/),
  });
  store.dispatch({ type: 'SET_SNACKBAR_SUCCESS', payload: { message: null } });
  vi.advanceTimersByTime(14_999);
  abort('NO_KNOWN_TRIGGER', { ourWindowFocused: true });
  expect(snackbar().message).toBeNull();

  vi.advanceTimersByTime(1);
  bridge.emit('ExpansionSuccessNotice', { chars: 5, mode: 'inline', demo: false });
  abort('NO_KNOWN_TRIGGER', { ourWindowFocused: true });
  expect(snackbar().message).toBeNull();
  expect(outside()).toEqual([]);
});

test('a snippet by hotkey counts as a first one too, and the service’s counts are read again', async () => {
  const data = { user_id: 7, resources_success: 0 };
  store.dispatch({ type: 'GET_STATISTICS_SUCCESS', payload: { data: { data } } });
  bridge.emit('GuideExpandedEvent', { resourceId: '3', mode: 'hotkey' });
  await pass();
  expect(localStorage.getItem('real_expansion_seen')).toBe('1');
  expect(server.paths()).toEqual(['GET /secured/statistics/7']);
});

test('the tutorial is not interrupted', () => {
  resourceSyncService.setTutorialExerciseOnScreen(true);
  hasFocus = true;
  abort('CLIPBOARD_UNCHANGED');
  resourceSyncService.setTutorialExerciseOnScreen(false);
  expect(snackbar().message).toBe('');
});

test.each([
  ['NO_KNOWN_TRIGGER', /does not exist/],
  ['TERMINAL_IN_FRONT', /in a terminal/],
  ['COMPOSING', /Finish the word/],
  ['CLIPBOARD_UNCHANGED', /No abbreviation was found/],
] as const)('in another application, %s is told there', (reason, text) => {
  abort(reason);
  expect(snackbar()).toMatchObject({ type: 'warning', message: expect.stringMatching(text) });
  expect(outside()).toEqual([{ title: 'Tandrivel Raradi', message: snackbar().message }]);
});

test('a program with more rights: the way out is offered, and other reasons wait as well', () => {
  abort('ELEVATED_TARGET');
  expect(snackbar()).toMatchObject({ type: 'warning', cta: { action: 'restart-as-admin' } });
  vi.advanceTimersByTime(10_000);
  abort('TERMINAL_IN_FRONT');
  expect(snackbar().cta).toMatchObject({ action: 'restart-as-admin' });
  expect(outside()).toEqual([]);
});

test.each([
  [{ messageKey: 'expansionBlocked.winUipi', cause: 'win-uipi' }, /runs as Administrator/, 0],
  [{ messageKey: 'expansionBlocked.linuxX11', cause: 'x11' }, /to this session/, 1],
  [{ messageKey: 'expansionBlocked.unheardOf' }, /couldn't be inserted/, 1],
  [{}, /couldn't be inserted/, 1],
])('a snippet that did not arrive: %j', (failure, text, notifications) => {
  bridge.emit('InlineExpansionFailure', { reason: 'injection_blocked', ...failure });
  expect(snackbar().message).toMatch(text);
  expect(snackbar().cta?.action).toBe(notifications ? undefined : 'restart-as-admin');
  expect(outside()).toHaveLength(notifications);
});

test('what the main process asks to show has its translated text where there is one', () => {
  bridge.emit('SnackbarRequest', { message: 'English', type: 'error', messageKey: 'common.yes' });
  expect(snackbar()).toMatchObject({ message: 'Yes', type: 'error' });
  bridge.emit('SnackbarRequest', { message: 'English', type: 'info', messageKey: 'no.such.text' });
  expect(snackbar()).toMatchObject({ message: 'English', type: 'info' });
});

test('each expansion is counted, the tutorial’s as such', async () => {
  bridge.emit('ExpansionSuccessNotice', { chars: 5, mode: 'hotkey_demo', demo: true, demoPart: 'single' });
  await pass();
  expect(server.requests.map(({ body }) => body)).toEqual([
    { resources_success: true, chars_saved: 5, demo: true, demoPart: 'single' },
  ]);
  expect(localStorage.getItem('real_expansion_seen')).toBeNull();
});

test('the sound follows the setting as it is at the moment', () => {
  open({ playSound: false });
  AudioContext.mockClear();
  bridge.emit('expandSoundCue');
  bridge.emit('expandSoundKeepAwake');
  expect(AudioContext).not.toHaveBeenCalled();
  act(() => {
    store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7, playSound: true } } });
  });
  bridge.emit('expandSoundCue');
  expect(AudioContext).toHaveBeenCalledOnce();
});

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));

test('a refused restart leaves the question open, any other outcome closes it for good', async () => {
  const notice = { via: 'typing', notify: true } as const;
  act(() => bridge.emit('ElevatedTargetNotice', notice));
  expect(outside()).toMatchObject([{ bringToFront: true }]);
  bridge.answers.restartAsAdmin = { ok: false, reason: 'declined' };
  press('Restart as Administrator');
  expect(screen.getByRole('button', { name: 'Not now' })).toHaveProperty('disabled', true);
  await pass(1000);
  expect(snackbar().message).toMatch(/Restart cancelled/);
  bridge.answers.restartAsAdmin = { ok: false, reason: 'unsupported' };
  press('Restart as Administrator');
  await pass(1000);
  expect(snackbar().message).toMatch(/Could not restart/);
  act(() => bridge.emit('ElevatedTargetNotice', notice));
  await pass(1000);
  expect(screen.queryByRole('dialog')).toBeNull();
});

test.each([
  ['saved', { body: { data: { id: 7 } } }, 'success'],
  ['not saved', { status: 503 }, 'error'],
])('"Don’t show again" is told when %s', async (_, reply, type) => {
  act(() => bridge.emit('ElevatedTargetNotice', { via: 'typing', notify: false }));
  answer = reply;
  press("Don't show again");
  await pass(1000);
  expect(bridge.payloadsOf('setElevatedReminderEnabled').slice(0, 2)).toEqual([true, false]);
  expect(server.requests.at(-1)?.body).toEqual({ triggersState: { elevatedWarning: false } });
  expect(snackbar().type).toBe(type);
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('errors of the main process reach the server’s log with consent, harmless ones never', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  localStorage.setItem('telemetryConsent', 'granted');
  bridge.emit('MainErrorReport', { from: 'unhandledRejection', error: new Error('net::ERR_FAILED') });
  bridge.emit('MainErrorReport', { from: 'paste', error: new Error('no clipboard') });
  await pass();
  expect(server.paths()).toEqual(['POST /error-messages']);
});

test('when the user signs out, nothing is heard any more', () => {
  cleanup();
  bridge.emit('PasteCompletedNotice', { resourceType: 'text', key: 'x' });
  expect(snackbar().message).toBe('');
});
