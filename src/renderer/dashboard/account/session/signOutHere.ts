import { logout } from '#renderer/foundation/actions/authActions.ts';
import { AuthHeader } from '#renderer/foundation/apiClient.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { tell } from '#renderer/foundation/bridge.ts';
import { teardownSession } from '#renderer/foundation/rules/dashboardSession.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { productTelemetry } from '#renderer/foundation/telemetry/productTelemetry.ts';

/** The user leaves: the service and the main process are told, and the page starts anew as nobody's. */
export const signOutHere = async (store: WindowStore, navigate: (path: string) => unknown): Promise<void> => {
  authService.markSigningOut();
  productTelemetry.resetTelemetry();
  tell('toggleResourcePreview', { state: false });
  tell('toggleQuickAccessWindow', { state: false });
  tell('forceHideQuickAccessWindow');
  const emptied = teardownSession({ onPurpose: true }).catch(() => undefined);

  // Whoever quits while the service is slow is signed out all the same.
  const session = AuthHeader();
  for (const token of ['accessToken', 'refresh_token']) authService.removeLocalStorageItem(token);
  await store.dispatch(logout(session));
  await new Promise((resolve) => setTimeout(resolve, appConfig.logoutRedirectTimeout));
  await emptied;
  productTelemetry.resetTelemetry();
  authService.signOut();
  navigate('/');
  window.location.reload();
};
