/** Brings the stored session back to life: loads its account, and asks again while the service is away. */

import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { getUser, refreshInitTokens } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { request } from '#renderer/foundation/bridge.ts';
import {
  AUTH_API_ERROR_CODE,
  asFailure,
  HTTP_CODES,
  isServersRefusal,
  isTransientRequestFailure,
} from '#renderer/foundation/requestPolicy.ts';
import { teardownSession } from '#renderer/foundation/rules/dashboardSession.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { sendUnsentExpansions } from '#renderer/foundation/sync/beacons.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { requestToken } from '#shared/requestToken.ts';
import { timerBag } from '#shared/timerBag.ts';
import { applyStartupFlagFromAccount } from './launchAtLogin.ts';

export const STARTUP_RETRY_DELAYS_MS = [2000, 4000, 8000, 15_000, 30_000, 60_000];

/** Behind the failure's screen the service is asked on: the window comes back with it. */
const QUIET_RETRY_MS = 60_000;

/** Null: asking again would not help, or has been tried long enough. */
export const startupRetryDelay = (error: unknown, attempt?: unknown): number | null =>
  isTransientRequestFailure(error) ? (STARTUP_RETRY_DELAYS_MS[Number(attempt) || 0] ?? null) : null;

/** With these the client's own rules refresh the token or end the session. */
const TOKEN_CODES: unknown[] = [
  AUTH_API_ERROR_CODE.EXPIRED_TOKEN,
  AUTH_API_ERROR_CODE.INVALID_TOKEN,
  AUTH_API_ERROR_CODE.TOKEN_ERROR,
];

interface Options {
  store: WindowStore;
  navigate(path: string): unknown;
  /** The account can't be loaded, or can again. */
  onFailed(failed: boolean): void;
}

export const createBootSession = ({ store, navigate, onFailed }: Options) => {
  const timers = timerBag();
  const runs = requestToken();
  const showLoader = (on: boolean) => void store.dispatch(appActions.setGlobalLoader(on));

  const startAgainOnline = () => void run();

  const showScreens = () => {
    window.removeEventListener('online', startAgainOnline);
    onFailed(false);
    showLoader(false);
  };

  const fail = (status?: number) => {
    onFailed(true);
    window.addEventListener('online', startAgainOnline, { once: true });
    showLoader(false);
    if (status !== HTTP_CODES.UNAUTHORIZED && status !== HTTP_CODES.FORBIDDEN) return;
    timers.after('leave', 0, async () => {
      // The main process may still expand this account's snippets, from before a reload.
      await teardownSession().catch(() => undefined);
      authService.reset();
      navigate('/auth');
      window.location.reload();
    });
  };

  const loaded = () => {
    // The store holds the theme that "system" stands for.
    const account = store.getState().usersReducer.user;
    if (!account?.id) return fail();
    authService.update(structuredClone(account));
    authService.setLocalStorageItem('theme', account.theme);
    // What the failed attempts have said is over.
    store.dispatch(setSnackbarMessage(null));
    showScreens();
    if (account.appStartupOnLaunch === true) authService.setLocalStorageItem('appStartupOnLaunch', true);
    else authService.removeLocalStorageItem('appStartupOnLaunch');
    applyStartupFlagFromAccount(account, request);
    void sendUnsentExpansions();
    const { id } = account;
    void resourceSyncService
      .initLocalCache(id)
      .then(() => resourceSyncService.requestSync(id, { delayMs: 0 }));
  };

  const recover = (error: unknown, attempt: number) => {
    const { response } = asFailure(error);
    const { code } = (response?.data ?? {}) as { code?: unknown };
    // The rules are ending the session already, and tell the user so on the screens.
    if (TOKEN_CODES.includes(code) || authService.isSigningOut()) return showScreens();
    // An answer without an account can't be read; the next one would be the same.
    const mayPass = !(error instanceof TypeError) && isTransientRequestFailure(error);
    const delay = mayPass ? startupRetryDelay(error, attempt) : null;
    if (delay === null) fail(isServersRefusal(error) ? response?.status : undefined);
    if (mayPass) timers.after('retry', delay ?? QUIET_RETRY_MS, () => run(attempt + 1));
  };

  const run = async (attempt = 0): Promise<void> => {
    const { id } = authService.getUser();
    if (!authService.userIsAuthenticated() || !id) {
      authService.reset();
      showScreens();
      navigate('/');
      return;
    }
    const isLatest = runs.next();
    timers.stop('retry');
    if (attempt === 0) store.dispatch(refreshInitTokens());
    if (attempt <= STARTUP_RETRY_DELAYS_MS.length) showLoader(true);
    try {
      await store.dispatch(getUser(id));
    } catch (error) {
      if (isLatest()) recover(error, attempt);
      return;
    }
    if (isLatest()) loaded();
  };

  return {
    run,
    stop() {
      runs.cancel();
      timers.stopAll();
      window.removeEventListener('online', startAgainOnline);
    },
  };
};
