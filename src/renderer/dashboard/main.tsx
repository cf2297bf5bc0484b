/** The dashboard's page. Long-lived services reach its store, and it alone keeps the session. */
import type { ReactNode } from 'react';
import { HashRouter } from 'react-router';
import { setAppStore } from '../foundation/appStore.ts';
import { ask, listen, tell } from '../foundation/bridge.ts';
import { adoptRefreshedTokens, forceSignOut } from '../foundation/rules/dashboardSession.ts';
import { installDashboardInterceptors } from '../foundation/rules/installDashboardInterceptors.ts';
import { heldHistory } from '../ui/form/heldHistory.ts';
import { startWindow } from '../ui/startWindow.tsx';
import { configureStore } from './data/stores.ts';
import { migrateRealExpansionSeen } from './expansion/health/activationFlags.ts';

const store = configureStore();
setAppStore(store);
heldHistory.listen();
migrateRealExpansionSeen();
listen('tokenHandOver', adoptRefreshedTokens);
listen('relayForceSignOut', () => void forceSignOut());
requestAnimationFrame(() => requestAnimationFrame(() => tell('noteFirstFrame')));

/** The rest of an ordinary window's frame stands inside the application, which can fail as a whole. */
const Frame = ({ children }: { children: ReactNode }) => <HashRouter>{children}</HashRouter>;

startWindow({
  store,
  rootId: 'root',
  rules: installDashboardInterceptors,
  async load() {
    const [app, isDiskFull] = await Promise.all([import('./App.tsx'), ask('isDiskFull', undefined, false)]);
    return isDiskFull ? import('./frame/DiskFullScreen.tsx') : app;
  },
  Frame,
});
