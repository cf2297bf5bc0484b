// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { pingSSEConnect } from '#renderer/foundation/actions/authActions.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { noteServerTime } from '#renderer/foundation/serverClock.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import {
  type FakeAnswer,
  type FakeRequest,
  installFakeServer,
} from '#renderer/foundation/testing/fakeServer.ts';
import { createEventStream } from './eventStream.ts';
import type { EventListener } from './openEventStream.ts';

let store: ReturnType<typeof configureStore>;
let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let answer: (request: FakeRequest) => FakeAnswer;
let requestSync: MockInstance<typeof resourceSyncService.requestSync>;
let reload: MockInstance<() => void>;
let end: () => void;
let stream: ReturnType<typeof createEventStream>;

/** Every stream that was opened; the last one is the current one. */
let opened: { listener: EventListener; headers: Record<string, string>; closed: boolean }[];
const current = () => opened.at(-1)!.listener;
const event = (name: string, data: unknown = {}) => current().event(name, JSON.stringify(data));
const snackbar = () => store.getState().snackbarReducer.message;
const signIn = (account: object) =>
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7, ...account } } });

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  localStorage.clear();
  localStorage.setItem('accessToken', 'first');
  window.location.hash = '#/';
  document.body.innerHTML = '';
  bridge = installFakeBridge({ getSystemTheme: 'dark' });
  answer = () => ({ body: { data: { id: 7 } } });
  server = installFakeServer((request) => answer(request));
  requestSync = vi.spyOn(resourceSyncService, 'requestSync').mockResolvedValue(null);
  reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  store = configureStore();
  signIn({});
  opened = [];
  stream = createEventStream(store, (_url, headers, listener) => {
    const entry = { listener, headers, closed: false };
    opened.push(entry);
    return () => {
      entry.closed = true;
    };
  });
  end = stream.start();
});
afterEach(() => {
  end();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('changes are fetched whenever the stream has opened, since nobody was told of them before', () => {
  expect(opened[0]!.headers).toEqual({ Authorization: 'Bearer first', 'X-App-Version': '1.2.3' });
  current().opened();
  expect(stream.state().status).toBe('connected');
  expect(requestSync).toHaveBeenCalledOnce();

  window.location.hash = '#/usage';
  current().failed();
  expect(stream.state().status).toBe('reconnecting');
  vi.advanceTimersByTime(2000);
  expect(bridge.names()).not.toContain('relayAnalyticsUpdated');
  current().opened();
  expect(requestSync.mock.calls).toEqual([[7], [7]]);
  expect(bridge.names()).toContain('relayAnalyticsUpdated');
});

test('gives up after ten reconnections, each later than the one before', () => {
  const waits: number[] = [];
  for (let count = 0; count < 10; count += 1) {
    const before = Date.now();
    const streams = opened.length;
    current().failed();
    while (opened.length === streams) vi.advanceTimersByTime(50);
    waits.push(Date.now() - before);
  }
  expect(waits).toEqual([2000, 3000, 4500, 6750, ...Array(6).fill(8000)]);
  current().failed();
  expect(stream.state().status).toBe('disconnected');
  expect(snackbar()).toBe('Unable to reconnect. Refreshing the app...');
  vi.advanceTimersByTime(3000);
  expect(reload).toHaveBeenCalledOnce();
});

test('a form that is open keeps its text, however long the service is away', () => {
  document.body.innerHTML = '<form><input value="half a snippet" /></form>';
  for (let count = 0; count < 15; count += 1) {
    current().failed();
    vi.advanceTimersByTime(8000);
  }
  expect(reload).not.toHaveBeenCalled();
  expect(opened).toHaveLength(16);
  document.body.innerHTML = '';
  current().failed();
  vi.advanceTimersByTime(3000);
  expect(reload).toHaveBeenCalledOnce();
});

test('an announced restart passes without a word', () => {
  current().opened();
  event('shutdown');
  current().failed();
  expect(stream.state().status).toBe('connected');
  // Spread out: everybody has heard it at once.
  vi.advanceTimersByTime(7999);
  expect(opened).toHaveLength(1);
  vi.advanceTimersByTime(1);
  expect(opened).toHaveLength(2);
  current().failed();
  expect(stream.state().status).toBe('reconnecting');
});

test('a refused token is renewed without a word; refused again, the stream waits for new ones', async () => {
  current().failed(401);
  await vi.advanceTimersByTimeAsync(0);
  expect(server.paths()).toEqual(['GET /secured/sessions']);
  expect(opened).toHaveLength(2);
  current().failed(401);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(stream.state().status).toBe('disconnected');
  expect([snackbar(), opened.length]).toEqual(['', 2]);
  localStorage.setItem('accessToken', 'second');
  store.dispatch(pingSSEConnect());
  expect(opened[2]!.headers.Authorization).toBe('Bearer second');
});

test('after a night the expired token is renewed first, without a word', () => {
  const tokenUntil = (ms: number) => `x.${btoa(JSON.stringify({ exp: ms / 1000 }))}.x`;
  bridge.emit('PowerNotice', 'sleep');
  localStorage.setItem('accessToken', tokenUntil(Date.now() - 1000));
  bridge.emit('PowerNotice', 'wake');
  expect(opened).toHaveLength(1);
  localStorage.setItem('accessToken', tokenUntil(Date.now() + 60_000));
  store.dispatch(pingSSEConnect());
  expect(opened).toHaveLength(2);

  // Nobody renews it: the service may say why.
  localStorage.setItem('accessToken', tokenUntil(Date.now() - 1000));
  store.dispatch(pingSSEConnect());
  vi.advanceTimersByTime(10_000);
  expect(opened).toHaveLength(3);
});

test('a clock that is a day ahead delays nothing once the server has said the time', () => {
  end();
  const token = `x.${btoa(JSON.stringify({ exp: Date.now() / 1000 + 3600 }))}.x`;
  const { now } = Date;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 86_400_000);
  localStorage.setItem('accessToken', token);
  const streams = opened.length;
  end = stream.start();
  expect(opened).toHaveLength(streams);
  noteServerTime(now());
  expect(opened).toHaveLength(streams + 1);
});

test('sleeps with the computer, and nothing wakes it before', async () => {
  current().opened();
  await vi.advanceTimersByTimeAsync(0);
  // What has changed since the window read it at its start.
  expect(server.paths()).toEqual(['GET /secured/users/7']);
  bridge.emit('PowerNotice', 'sleep');
  expect(opened[0]!.closed).toBe(true);
  window.dispatchEvent(new Event('online'));
  store.dispatch(pingSSEConnect());
  await vi.advanceTimersByTimeAsync(60_000);
  expect(server.paths().slice(1)).toEqual(['POST /secured/remove-user-sse']);
  expect(opened).toHaveLength(1);
  bridge.emit('PowerNotice', 'wake');
  expect(opened).toHaveLength(2);
});

test('the network goes and comes, and nothing that has changed meanwhile is missed', async () => {
  current().opened();
  window.dispatchEvent(new Event('offline'));
  expect(stream.state()).toMatchObject({ online: false, status: 'disconnected' });
  expect(opened[0]!.closed).toBe(true);
  window.dispatchEvent(new Event('online'));
  expect(stream.state()).toMatchObject({ online: true, status: 'reconnecting' });
  requestSync.mockClear();
  const { invitationsRefresh } = stream.state();
  expect(store.getState().teamsReducer.refreshTeams).toBeNull();
  current().opened();
  expect(requestSync.mock.calls).toEqual([[7]]);
  // Only the new account says whose teams may be asked for.
  expect(store.getState().teamsReducer.refreshTeams).toBeNull();
  await vi.advanceTimersByTimeAsync(0);
  expect(store.getState().teamsReducer.refreshTeams).not.toBeNull();
  expect(stream.state().invitationsRefresh).toBeGreaterThan(invitationsRefresh);
});

test('a service on this computer is heard without a network', () => {
  const { baseApi } = appConfig.api;
  appConfig.api.baseApi = 'http://127.0.0.1:4100/api/v1';
  current().opened();
  window.dispatchEvent(new Event('offline'));
  appConfig.api.baseApi = baseApi;
  expect(stream.state()).toMatchObject({ online: true, status: 'connected' });
  expect(opened[0]!.closed).toBe(false);
});

test('a window that is about to start anew waits for the network', () => {
  for (let count = 0; count < 11; count += 1) {
    current().failed();
    vi.advanceTimersByTime(count < 10 ? 8000 : 1000);
  }
  window.dispatchEvent(new Event('offline'));
  vi.advanceTimersByTime(60_000);
  expect(reload).not.toHaveBeenCalled();
});

test('snippet events sync for the user of the moment', () => {
  event('resource_changed');
  signIn({ id: 8 });
  event('resource_deleted', { requiresFullSnapshot: true });
  event('team_membership_changed', { teamId: 1 });
  store.dispatch({ type: 'LOGOUT_REQUEST' });
  event('resource_changed');
  expect(requestSync.mock.calls).toEqual([
    [7, undefined],
    [8, { fullResync: true }],
    [8, { fullResync: true }],
    [undefined, undefined],
  ]);
});

test('a maintenance ends with its own news, or with what the server says after a silence', async () => {
  current().opened();
  const shown = () => store.getState().maintenanceReducer.window?.id;
  event('maintenance_window_scheduled', { id: 1 });
  event('maintenance_window_cancelled', { id: 2 });
  expect(shown()).toBe(1);
  event('maintenance_window_completed', { id: 1 });
  expect(shown()).toBeUndefined();

  event('maintenance_window_scheduled', { id: 3 });
  bridge.emit('PowerNotice', 'sleep');
  bridge.emit('PowerNotice', 'wake');
  current().opened();
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toBeUndefined();
});

test('a company that is gone leaves the open form to its user', () => {
  event('company_deleted');
  expect(snackbar()).toContain('has been deleted');
  document.body.innerHTML = '<form></form>';
  vi.advanceTimersByTime(10_000);
  expect(reload).not.toHaveBeenCalled();
  document.body.innerHTML = '';
  vi.advanceTimersByTime(3000);
  expect(reload).toHaveBeenCalledOnce();
});

test('balances and switches reach the store and the main process', async () => {
  answer = () => ({ body: { data: { aiSpeechCredits: 5 } } });
  event('credits_updated', { ai_speech: 3, company: true });
  event('whisper_enabled_status_updated', { whisperEnabled: false });
  event('whisper_enabled_status_updated', { whisperEnabled: 'yes' });
  await vi.runAllTicks();
  await vi.advanceTimersByTimeAsync(0);
  const { creditsReducer, settings } = store.getState();
  expect(creditsReducer.companyCredits?.aiSpeechCredits).toBe(3);
  expect(creditsReducer.credits.aiSpeechCredits).toBe(5);
  expect(settings.whisperEnabled).toBe(false);
  expect(bridge.payloadsOf('setWhisperEnabled')).toEqual([{ enabled: false }]);
  expect(bridge.payloadsOf('relayCreditsState')).toEqual([{ userAiCredits: null, aiSpeechCredits: 5 }]);
});

test('who comes into a company sees at once what it has to spend', async () => {
  answer = ({ path }) => ({
    body: {
      data: path.includes('/users/') ? { id: 7, companyId: 3 } : { aiCredits: 12, aiSpeechCredits: 4 },
    },
  });
  event('team_membership_changed', { teamId: null });
  await vi.advanceTimersByTimeAsync(0);
  expect(store.getState().creditsReducer.companyCredits).toMatchObject({ aiCredits: 12, aiSpeechCredits: 4 });
});

test('the last balance read is never older than the last change, in the other windows too', async () => {
  let balance = 9;
  answer = () => ({ body: { data: { aiCredits: balance, aiSpeechCredits: 0 } } });
  event('credits_updated');
  balance = 8;
  event('credits_updated');
  balance = 7;
  event('credits_updated');
  await vi.advanceTimersByTimeAsync(0);
  expect(bridge.payloadsOf('relayCreditsState').at(-1)).toMatchObject({ userAiCredits: 7 });
  // Another window has run a command.
  bridge.emit('CreditsState', {
    userAiCredits: 6,
    aiSpeechCredits: null,
    companyAiCredits: null,
    companyAiSpeechCredits: null,
  });
  expect(store.getState().creditsReducer.credits).toMatchObject({ aiCredits: 6, aiSpeechCredits: 0 });
});

test('an event is for those whom it concerns', () => {
  event('analytics_updated', { id: 1 });
  event('new_ticket', { title: 'Help' });
  expect(snackbar()).toBe('');
  window.location.hash = '#/ai/usage';
  event('analytics_updated', { id: 2 });
  expect(bridge.payloadsOf('relayAnalyticsUpdated')).toEqual([{ id: 2 }]);
  signIn({ roles: ['ROLE_CUSTOMER_SUPPORT'] });
  event('new_ticket', { title: 'Help' });
  expect(snackbar()).toContain('Help');
});

test('a broken event harms no other one', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  current().event('resource_changed', '{');
  expect(error).toHaveBeenCalledOnce();
  event('invitation_sent');
  expect(stream.state().invitationsRefresh).toBe(1);
});

test('a revoked sign-in ends the stream and lets the server say what follows', async () => {
  event('session_revoked');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(opened).toHaveLength(1);
  expect(opened[0]!.closed).toBe(true);
  expect(server.paths()).toEqual(['GET /secured/users/7']);
});

test.each([
  ['#/teams/shared-resources', 0, '#/teams/list'],
  ['#/teams/list', 0, '#/teams/list'],
  ['#/teams/shared-list', 2, '#/teams/shared-list'],
])('after leaving a team at %s with %i left the user is at %s', async (route, left, then) => {
  window.location.hash = route;
  answer = () => ({ body: { data: left } });
  event('removed_team_user');
  await vi.advanceTimersByTimeAsync(0);
  expect(window.location.hash).toBe(then);
  expect(Boolean(snackbar())).toBe(route !== then);
});
