import { logout } from '../../foundation/actions/authActions.ts';
import { appConfig } from '../../foundation/appConfig.ts';
import { authService } from '../../foundation/authService.ts';
import { ask, tell } from '../../foundation/bridge.ts';
import type { WindowStore } from '../../foundation/store.ts';
import { resourceSyncService } from '../../foundation/sync/resourceSyncService.ts';
import { productTelemetry } from '../../foundation/telemetry/productTelemetry.ts';

/** Each step runs whatever became of the one before. */
const emptyMainProcess = async () => {
  const id = authService.getUser().id ?? authService.getUserId();
  if (id) await ask('forgetExecutedResourcesOfUser', id);
  await resourceSyncService.stopInlineMatcher();
  await resourceSyncService.clearLocalCache();
};

/** The user leaves: the service and the main process are told, and the page starts anew as nobody's. */
export const signOutHere = async (store: WindowStore, navigate: (path: string) => unknown): Promise<void> => {
  authService.markSigningOut();
  // Switched off, not only stopped: the matcher's watchdog would start it again.
  tell('applyWatchToggle', { state: false, force: true });
  productTelemetry.resetTelemetry();
  tell('toggleResourcePreview', { state: false });
  tell('toggleQuickAccessWindow', { state: false });
  tell('forceHideQuickAccessWindow');
  const emptied = emptyMainProcess().catch(() => undefined);

  await store.dispatch(logout());
  await new Promise((resolve) => setTimeout(resolve, appConfig.logoutRedirectTimeout));
  await emptied;
  productTelemetry.resetTelemetry();
  authService.signOut();
  navigate('/');
  window.location.reload();
};
