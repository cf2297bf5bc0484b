/** Starts the dashboard's page: what must stand before the first request, then the application itself. */
import { StyledEngineProvider } from '@mui/material/styles';
import { type ComponentType, Suspense } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { HashRouter } from 'react-router';
import { setAppStore } from '../foundation/appStore.ts';
import { listen, tell } from '../foundation/bridge.ts';
import { adoptRefreshedTokens, forceSignOut } from '../foundation/rules/dashboardSession.ts';
import { installDashboardInterceptors } from '../foundation/rules/installDashboardInterceptors.ts';
import { productTelemetry } from '../foundation/telemetry/productTelemetry.ts';
import { getTelemetryConsent } from '../foundation/telemetry/telemetryConsent.ts';
import { FallbackSpinner } from './FallbackSpinner.tsx';
import { RootErrorBoundary } from './RootErrorBoundary.tsx';
import { configureStore } from './stores.ts';

const store = configureStore();
setAppStore(store);
document.documentElement.className = store.getState().settings.activeTheme;

productTelemetry.autoInitTelemetry(getTelemetryConsent());
listen('tokenHandOver', adoptRefreshedTokens);
listen('relayForceSignOut', () => void forceSignOut());
installDashboardInterceptors(store);

requestAnimationFrame(() => requestAnimationFrame(() => tell('noteFirstFrame')));

const draw = (root: HTMLElement, App: ComponentType) =>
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

/**
 * The page shows its own spinner until the application's code is there. A spinner of React's would stay for
 * 300 ms at least.
 */
const loadApplication = async (root: HTMLElement) => {
  try {
    const { default: App } = await import('./App.tsx');
    draw(root, App);
  } catch (error) {
    draw(root, () => {
      throw error;
    });
  }
};

const root = document.getElementById('root');
// From a timer, so that the first frame doesn't wait for the application's code.
if (root) setTimeout(() => void loadApplication(root), 0);
