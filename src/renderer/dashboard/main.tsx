/** Starts the dashboard's page: what must stand before the first request, then the application itself. */
import { StyledEngineProvider } from '@mui/material/styles';
import { lazy, Suspense } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { HashRouter } from 'react-router';
import { setAppStore } from '../foundation/appStore.ts';
import { listen, tell } from '../foundation/bridge.ts';
import { adoptRefreshedTokens, forceSignOut } from '../foundation/rules/dashboardSession.ts';
import { installDashboardInterceptors } from '../foundation/rules/installDashboardInterceptors.ts';
import { productTelemetry } from '../foundation/telemetry/productTelemetry.ts';
import { getTelemetryConsent } from '../foundation/telemetry/telemetryConsent.ts';
import { configureStore } from '../stores.ts';
import { FallbackSpinner } from './FallbackSpinner.tsx';
import { RootErrorBoundary } from './RootErrorBoundary.tsx';

const store = configureStore();
setAppStore(store);
document.documentElement.className = store.getState().settings.activeTheme;

productTelemetry.autoInitTelemetry(getTelemetryConsent());
listen('tokenHandOver', adoptRefreshedTokens);
listen('relayForceSignOut', () => void forceSignOut());
installDashboardInterceptors(store);

// From a timer, so that the first frame doesn't wait for the application's code.
const App = lazy(() => new Promise((resolve) => setTimeout(resolve, 0)).then(() => import('./App.tsx')));

requestAnimationFrame(() => requestAnimationFrame(() => tell('noteFirstFrame')));

const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <RootErrorBoundary>
      <Suspense fallback={<FallbackSpinner />}>
        <HashRouter>
          <StyledEngineProvider injectFirst>
            <Provider store={store}>
              <App />
            </Provider>
          </StyledEngineProvider>
        </HashRouter>
      </Suspense>
    </RootErrorBoundary>,
  );
}
