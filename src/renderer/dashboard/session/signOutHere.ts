import { logout } from '#renderer/foundation/actions/authActions.ts';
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
  const emptied = teardownSession().catch(() => undefined);

  await store.dispatch(logout());
  await new Promise((resolve) => setTimeout(resolve, appConfig.logoutRedirectTimeout));
  await emptied;
  productTelemetry.resetTelemetry();
  authService.signOut();
  navigate('/');
  window.location.reload();
};
