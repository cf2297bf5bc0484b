/** How the dashboard's page leaves its session, and how it takes over tokens from the other windows. */
import type { NoticePayload } from '#shared/messages.ts';
import { staticT } from '#shared/translate.ts';
import { pingSSEConnect } from '../actions/authActions.ts';
import { setSnackbarMessage } from '../actions/setSnackbarMessage.ts';
import { getAppStore } from '../appStore.ts';
import { authService } from '../authService.ts';
import { ask, tell } from '../bridge.ts';
import { resourceSyncService } from '../sync/resourceSyncService.ts';
import { activeLocale } from '../translation.tsx';
import { whenNoDialog } from '../whenNoDialog.ts';

/** Time to read why the session has ended. */
const RELOAD_MS = 2000;
const PING_MS = 50;

/**
 * Ends what runs for the user, and leaves nothing of theirs in the main process. Unless the user wants it so,
 * snippets that the server has lost are kept.
 */
export const teardownSession = async ({ onPurpose = false } = {}): Promise<void> => {
  const { id } = authService.getUser();
  authService.markSigningOut();
  // Switched off, not only stopped: the matcher's watchdog would start it again.
  tell('applyWatchToggle', { state: false, force: true });
  await resourceSyncService.stopInlineMatcher();
  await resourceSyncService.clearLocalCache({ onPurpose });
  if (id) await ask('forgetExecutedResourcesOfUser', id);
  tell('forceHideQuickAccessWindow');
};

const closeSession = async (): Promise<void> => {
  await teardownSession();
  authService.reset();
  tell('toggleResourcePreview', { state: false });
  tell('toggleQuickAccessWindow', { state: false });
};

/** Without a word: the page starts anew at the sign-in. */
export const leaveSession = async (): Promise<void> => {
  if (authService.isSigningOut()) return;
  await closeSession();
  whenNoDialog(getAppStore(), () => window.location.reload());
};

/** The server has ended the session: the user is told before the page starts anew. */
export const forceSignOut = async (): Promise<void> => {
  if (authService.isSigningOut()) return;
  await closeSession();
  const store = getAppStore();
  if (store) {
    const text = staticT(activeLocale(store.getState()), 'header.sessionExpiredPleaseLogin');
    store.dispatch(setSnackbarMessage(text, 'error'));
  }
  // What stands in an open form can still be copied.
  setTimeout(() => whenNoDialog(store, () => window.location.reload()), RELOAD_MS);
};

let pingTimer: ReturnType<typeof setTimeout> | undefined;

/** The event stream still runs with the old token; several refreshes in a row open it anew only once. */
export const reopenEventStreamSoon = (): void => {
  clearTimeout(pingTimer);
  pingTimer = setTimeout(() => {
    if (authService.userIsAuthenticated()) getAppStore()?.dispatch(pingSSEConnect());
  }, PING_MS);
};

export const adoptRefreshedTokens = (tokens?: Partial<NoticePayload<'tokenHandOver'>>): void => {
  if (tokens?.accessToken && tokens.refresh_token) {
    authService.setLocalStorageItem('accessToken', tokens.accessToken);
    authService.setLocalStorageItem('refresh_token', tokens.refresh_token);
  }
  reopenEventStreamSoon();
};
