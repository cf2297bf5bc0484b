import { logout } from '../../foundation/actions/authActions.ts';
import { appConfig } from '../../foundation/appConfig.ts';
import { authService } from '../../foundation/authService.ts';
import { tell } from '../../foundation/bridge.ts';
import { teardownSession } from '../../foundation/rules/dashboardSession.ts';
import type { WindowStore } from '../../foundation/store.ts';
import { productTelemetry } from '../../foundation/telemetry/productTelemetry.ts';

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
