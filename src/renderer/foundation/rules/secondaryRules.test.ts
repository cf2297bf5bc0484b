// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { apiClient } from '../apiClient.ts';
import { authService } from '../authService.ts';
import { createWindowStore, sharedSlices } from '../store.ts';
import { installFakeBridge } from '../testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '../testing/fakeServer.ts';
import { secondaryWindowsHttpMiddleWareInit } from './secondaryWindowsHttpMiddleWareInit.ts';

const bridge = installFakeBridge();
let answer: FakeAnswer = {};
const server = installFakeServer(({ path, headers }) => {
  if (path === '/token/refresh') return { body: { data: { accessToken: 'new', refresh_token: 'r2' } } };
  return headers.Authorization === 'Bearer new' ? {} : answer;
});
const store = createWindowStore(sharedSlices);
secondaryWindowsHttpMiddleWareInit(store);
const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});

beforeEach(() => {
  bridge.messages.length = 0;
  vi.useFakeTimers();
  authService.authenticate({ id: 7, email: 'a@b.c', accessToken: 'old', refresh_token: 'renew' });
});
afterEach(() => void vi.useRealTimers());

test('new tokens are handed to the dashboard', async () => {
  answer = { status: 401, body: { code: 'AUTH_INVALID_TOKEN' } };
  await apiClient.get('/secured/a');
  expect(bridge.payloadsOf('tokenHandOver')).toEqual([{ accessToken: 'new', refresh_token: 'r2' }]);
  expect(server.requests.at(-1)?.headers['X-Platform']).toBeUndefined();
});

test('a hidden window leaves the sign-out to the others; one in front signs out everywhere', async () => {
  answer = { status: 401, body: { code: 'AUTH_SESSION_INVALIDATED' } };
  bridge.answers.secondaryWindowHasFocus = false;
  await apiClient.get('/secured/a').catch(() => {});
  await vi.advanceTimersByTimeAsync(5000);
  expect(bridge.names()).toEqual(['secondaryWindowHasFocus']);
  expect(localStorage.getItem('accessToken')).toBe('old');

  bridge.answers.secondaryWindowHasFocus = true;
  await Promise.allSettled([apiClient.get('/secured/a'), apiClient.get('/secured/b')]);
  await vi.advanceTimersByTimeAsync(1900);
  expect(bridge.names().filter((name) => name === 'relayForceSignOut')).toHaveLength(1);
  expect(bridge.names()).toContain('clearResourceCache');
  expect(localStorage.getItem('accessToken')).toBeNull();
  expect(store.getState().snackbarReducer.message).toBe('Session expired, please log in again.');
  await vi.advanceTimersByTimeAsync(200);
  expect(reload).toHaveBeenCalledOnce();
});
