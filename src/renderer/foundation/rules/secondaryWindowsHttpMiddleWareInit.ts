import { staticT } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { setSnackbarMessage } from '../actions/setSnackbarMessage.ts';
import { authService } from '../authService.ts';
import { ask, tell } from '../bridge.ts';
import type { WindowStore } from '../store.ts';
import { resourceSyncService } from '../sync/resourceSyncService.ts';
import { activeLocale } from '../translation.tsx';
import { installRules } from './installRules.ts';

const RELOAD_MS = 2000;

/**
 * The rules of every window but the dashboard. A hidden window leaves a sign-out to the others: it acts only
 * while one of the secondary windows has the focus, and then the dashboard hears of it.
 */
export const secondaryWindowsHttpMiddleWareInit = (store: WindowStore): void => {
  let leaving = false;

  const signOut = async (reason?: TextKey): Promise<void> => {
    if (leaving || !(await ask('secondaryWindowHasFocus', undefined, false)) || leaving) return;
    leaving = true;
    const userId = authService.getUser().id || authService.getUserId();
    if (userId) await ask('forgetExecutedResourcesOfUser', userId);
    await resourceSyncService.stopInlineMatcher();
    await resourceSyncService.clearLocalCache();
    authService.reset();
    tell('toggleResourcePreview', { state: false });
    tell('toggleQuickAccessWindow', { state: false });
    if (reason) {
      store.dispatch(setSnackbarMessage(staticT(activeLocale(store.getState()), reason), 'error'));
    }
    // The dashboard switches expansion off and starts anew as well.
    await ask('relayForceSignOut', {});
    setTimeout(() => window.location.reload(), reason ? RELOAD_MS : 0);
  };

  installRules({
    window: 'secondary',
    store,
    serverMessage: ({ response }) => {
      const words = response?.data as { message?: string; error?: { message?: string } } | undefined;
      return words?.error?.message ?? words?.message ?? '';
    },
    onNewTokens: (tokens) => tell('tokenHandOver', tokens),
    endSession: () => signOut('header.sessionExpiredPleaseLogin'),
    leave: () => signOut(),
  });
};
