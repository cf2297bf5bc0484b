/**
 * Turns an accepted sign-in into a signed-in dashboard. It outlives the screen that starts it: that one goes
 * away as soon as the store holds the user.
 */

import { takeOffLaunchCheck } from '#renderer/dashboard/expansion/off-reminder/offTimes.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import type { SignInReply } from '#renderer/foundation/actions/authActions.ts';
import type { Wrapped } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { productTelemetry } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { noteStartupFlagApplied } from './launchAtLogin.ts';

interface Options {
  navigate(path: string): unknown;
  method?: 'email' | 'signup' | 'google';
  /** Whoever comes from Google has a button of their own, and leaves the remembered address as it is. */
  rememberEmail?: boolean;
}

export const completeLogin =
  (
    reply: { data: Wrapped<SignInReply> },
    { navigate, method = 'email', rememberEmail = false }: Options,
  ): AppThunk =>
  async (dispatch, getState) => {
    const { user, accessToken, refresh_token } = reply.data.data;
    const { id, email, appStartupOnLaunch } = user;
    if (!id) throw new Error('The sign-in names nobody');
    // Whoever has just signed in sees the switch, and needs no reminder.
    takeOffLaunchCheck();
    // The dashboard may show already: its switch follows the flag, not what is stored. Before anything is waited for, or
    // it would come on when the user is about to click on it.
    if (authService.restoreAccountSwitch(id)) void dispatch(appActions.toggleResourcesWatcher(true));

    // First of all: until the snippets are here, no trigger does anything.
    void resourceSyncService
      .initLocalCache(id)
      .then(() => resourceSyncService.requestSync(id, { delayMs: 0 }));

    if (typeof appStartupOnLaunch === 'boolean') {
      void ask('setLaunchAtStartup', appStartupOnLaunch);
      noteStartupFlagApplied(appStartupOnLaunch);
    }
    productTelemetry.syncTelemetryConsent(user.telemetryConsent);
    productTelemetry.identifyUser(id, { email });
    productTelemetry.track('login_completed', { method });
    await ask('forgetExecutedResourcesOfUser', id);

    if (rememberEmail) authService.setLocalStorageItem('rememberedAccount', email);
    else if (method !== 'google') authService.removeLocalStorageItem('rememberedAccount');
    if (accessToken) authService.setLocalStorageItem('accessToken', accessToken);
    if (refresh_token) authService.setLocalStorageItem('refresh_token', refresh_token);
    // The account may say "system"; the next start needs to know what that is.
    authService.setLocalStorageItem('theme', getState().settings.activeTheme);
    navigate('/dashboard');
  };
