/** Starts the page of any window: what must stand before its first request, then the application itself. */
import { StyledEngineProvider } from '@mui/material/styles';
import { type ComponentType, type ReactNode, Suspense, useEffect } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { settingsActions } from '../foundation/actions/settingsActions.ts';
import { authService } from '../foundation/authService.ts';
import { limitConnections } from '../foundation/limitConnections.ts';
import { secondaryWindowsHttpMiddleWareInit } from '../foundation/rules/secondaryWindowsHttpMiddleWareInit.ts';
import type { createWindowStore, sharedSlices, WindowStore } from '../foundation/store.ts';
import { productTelemetry } from '../foundation/telemetry/productTelemetry.ts';
import { getTelemetryConsent } from '../foundation/telemetry/telemetryConsent.ts';
import { FallbackSpinner } from './FallbackSpinner.tsx';
import { RootErrorBoundary } from './RootErrorBoundary.tsx';
import { takeTypedBefore } from './takeTypedBefore.ts';
import { WindowFrame } from './WindowFrame.tsx';

interface WindowStart {
  store: ReturnType<typeof createWindowStore<typeof sharedSlices>>;
  /** The id of the element in the page that the application fills. */
  rootId: string;
  /** The application's code, which comes after the first frame. */
  load(): Promise<{ default: ComponentType }>;
  /** What its requests obey; an overlay that asks the service for nothing has none. */
  rules?: ((store: WindowStore) => void) | null;
  /** Around the application; left out, texts, looks, messages and dialogs of an ordinary window. */
  Frame?: ComponentType<{ children: ReactNode }>;
}

/** The dashboard leaves a new theme and language in the windows' common storage, also those of another computer. */
const followSettings = (store: WindowStore) =>
  addEventListener('storage', ({ key, newValue }) => {
    // One that comes late must not bring the language of before back to all of them.
    if (key === 'locale' && newValue && newValue === authService.getLocalStorageItem('locale'))
      store.dispatch(settingsActions.setLocale(newValue));
    if (key !== 'theme' || (newValue !== 'dark' && newValue !== 'light')) return;
    store.dispatch(settingsActions.setTheme(newValue));
    document.documentElement.className = newValue;
  });

/** Stands behind the application, which listens to the main process by now. */
const Listening = () => {
  useEffect(() => {
    document.documentElement.dataset.listening = 'yes';
  }, []);
  return null;
};

export const startWindow = ({
  store,
  rootId,
  load,
  rules = secondaryWindowsHttpMiddleWareInit,
  Frame = WindowFrame,
}: WindowStart): void => {
  document.documentElement.className = store.getState().settings.activeTheme;
  limitConnections(import.meta.env.VITE_TELEMETRY_ENDPOINT);
  rules?.(store);
  productTelemetry.autoInitTelemetry(getTelemetryConsent());
  followSettings(store);
  takeTypedBefore();

  const draw = (root: HTMLElement, App: ComponentType) =>
    createRoot(root).render(
      <RootErrorBoundary>
        <Suspense fallback={<FallbackSpinner />}>
          <StyledEngineProvider injectFirst>
            <Provider store={store}>
              <Frame>
                <App />
                <Listening />
              </Frame>
            </Provider>
          </StyledEngineProvider>
        </Suspense>
      </RootErrorBoundary>,
    );

  /**
   * The page shows its own spinner until the application's code is there. A spinner of React's would stay for
   * 300 ms at least.
   */
  const loadApplication = async (root: HTMLElement) => {
    try {
      const { default: App } = await load();
      draw(root, App);
    } catch (error) {
      draw(root, () => {
        throw error;
      });
    }
  };

  const root = document.getElementById(rootId);
  // From a timer, so that the first frame doesn't wait for the application's code.
  if (root) setTimeout(() => void loadApplication(root), 0);
};
