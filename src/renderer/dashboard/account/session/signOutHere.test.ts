// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { signOutHere } from './signOutHere.ts';

const SESSION = {
  id: '7',
  email: 'ada@example.org',
  accessToken: 'token',
  refresh_token: 'renew',
  ZQactive: 'true',
};

let reload: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  localStorage.clear();
  for (const [key, value] of Object.entries({
    ...SESSION,
    theme: 'light',
    locale: 'de',
    telemetryConsent: 'granted',
  })) {
    localStorage.setItem(key, value);
  }
  authService.init();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('the page starts anew once the main process is empty, and keeps the theme, the language and the switch', async () => {
  let emptied = () => {};
  const bridge = installFakeBridge({
    clearResourceCache: () =>
      new Promise<void>((resolve) => {
        emptied = resolve;
      }),
  });
  const server = installFakeServer(() => 'ERR_NETWORK');
  void signOutHere(configureStore(), () => {});

  await vi.advanceTimersByTimeAsync(5000);
  expect(server.paths()).toEqual(['POST /secured/logout']);
  expect(server.requests[0]?.headers.Authorization).toBe('Bearer token');
  // Quitting now would still sign out.
  expect(localStorage.getItem('accessToken') ?? localStorage.getItem('refresh_token')).toBeNull();
  expect(reload).not.toHaveBeenCalled();
  emptied();
  await vi.advanceTimersByTimeAsync(0);
  expect(reload).toHaveBeenCalledOnce();

  expect(bridge.names()).toEqual(
    expect.arrayContaining([
      'toggleResourcePreview',
      'toggleQuickAccessWindow',
      'forceHideQuickAccessWindow',
      'forgetExecutedResourcesOfUser',
      'stopMatcher',
      'disarmTutorialDemo',
      'clearStoredResultHistory',
    ]),
  );
  expect(bridge.payloadsOf('applyWatchToggle')).toEqual([{ state: false, force: true }]);
  expect({ ...localStorage }).toEqual({
    theme: 'light',
    locale: 'de',
    zqSwitchByAccount: '{"7":true}',
  });
});
