import { lazy, memo, Suspense, useEffect, useRef, useState } from 'react';
import { Route, Routes, useLocation, useNavigate } from 'react-router';
import { ErrorBoundary } from '#renderer/ui/ErrorBoundary.tsx';
import { FallbackSpinner } from '#renderer/ui/FallbackSpinner.tsx';
import { StillWhileHidden } from '#renderer/ui/StillWhileHidden.tsx';
import type { SessionProfile } from '#shared/records.ts';
import { applyCreditsState } from '../foundation/actions/creditActions.ts';
import { settingsActions } from '../foundation/actions/settingsActions.ts';
import { authService } from '../foundation/authService.ts';
import { ask, listen, windowBridge } from '../foundation/bridge.ts';
import { useShared, useWindowStore } from '../foundation/storeHooks.ts';
import { productTelemetry, track, trackPageview } from '../foundation/telemetry/productTelemetry.ts';
import { I18nProvider } from '../foundation/translation.tsx';
import { whenNoDialog } from '../foundation/whenNoDialog.ts';
import { LeaveQuestion } from '../ui/form/LeaveQuestion.tsx';
import { GlobalModal } from '../ui/GlobalModal.tsx';
import { GlobalSnackbar } from '../ui/GlobalSnackbar.tsx';
import { WindowTheme } from '../ui/WindowTheme.tsx';
import { createBootSession } from './account/session/bootSession.ts';
import { LoadingScreen } from './account/session/LoadingScreen.tsx';
import { LanguageProvider } from './ai/speech/LanguageProvider.tsx';
import { keepTraySwitches } from './expansion/switch/keepTraySwitches.ts';
import { DashboardLayout } from './frame/DashboardLayout.tsx';
import { startKeydownHeartbeat } from './frame/keydownHeartbeat.ts';
import { reportHotkeyFailure } from './frame/reportHotkeyFailure.ts';
import { ServerErrorScreen } from './frame/ServerErrorScreen.tsx';
import { WhileSignedIn } from './frame/WhileSignedIn.tsx';

const AuthRoutes = lazy(() =>
  import('./account/sign-in/AuthRoutes.tsx').then((module) => ({ default: module.AuthRoutes })),
);
const LogoutScreen = lazy(() => import('./account/sign-out/LogoutScreen.tsx'));
/** Snippets expand while the server is away, too. */
const ExpansionNotices = lazy(() => import('./expansion/notices/ExpansionNotices.tsx'));
const NoticesPage = lazy(() => import('./frame/NoticesPage.tsx'));
const KeyboardSweep = lazy(() => import('./expansion/self-test/KeyboardSweep.tsx'));

const askTestMode = () => {
  try {
    return windowBridge()?.api.sendSync('isTestModeSync') === true;
  } catch {
    return false;
  }
};
const isTestMode = askTestMode();
/** The self-test needs no account, and stays where it is. */
const isSelfTest = () => isTestMode && window.location.hash.startsWith('#/keyboard-test');

/** Brings the session back and listens to the main process, as long as the page lives. */
const useStart = (onFailed: (failed: boolean) => void) => {
  const store = useWindowStore();
  const navigate = useNavigate();
  const go = useRef(navigate);
  go.current = navigate;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each load of the page
  useEffect(() => {
    const boot = createBootSession({
      store,
      navigate: (path) => (isSelfTest() ? undefined : go.current(path)),
      onFailed,
    });
    const ends = [
      keepTraySwitches(store),
      listen('MenuRedirect', (path) => void go.current(path)),
      listen('ThemeNotice', ({ theme }) => store.dispatch(settingsActions.followSystemTheme(theme))),
      listen('ReloadRequest', () => whenNoDialog(store, () => window.location.reload())),
      listen('TelemetryTrackMessage', ({ event, props }) => track(event, props ?? {})),
      listen('CreditsState', (credits) => store.dispatch(applyCreditsState(credits))),
      // What dictation and the form for fields log stands here too, where one looks for it.
      listen('pageLogMirror', (line) => console.info(line)),
      listen('HotkeyRegistrationFailure', (failure) => store.dispatch(reportHotkeyFailure(failure))),
    ];
    authService.init();
    authService.checkTheme();
    void boot.run();
    productTelemetry.markMainTelemetryReceiverReady();
    if (windowBridge()?.platform === 'linux') ends.push(startKeydownHeartbeat());
    return () => {
      boot.stop();
      for (const end of ends) end();
    };
  }, []);
};

/** The main process, the other windows and the statistics follow the account that this page shows. */
const useSharedAccount = () => {
  const user = useShared((state) => state.usersReducer.user);
  const theme = useShared((state) => state.settings.activeTheme);
  const language = useShared((state) => state.settings.activeLocale);
  const { pathname } = useLocation();
  const { id, email, createdAt, telemetryConsent } = user ?? {};

  useEffect(() => trackPageview(pathname), [pathname]);
  useEffect(() => {
    document.documentElement.className = theme;
    // The record may say "system", and windows that start now need to know what that is.
    const shown = user?.id ? { ...user, theme } : user;
    if (shown?.id) authService.refreshLocalStorage(shown);
    // The first, empty one tells the main process that nobody is signed in yet.
    // After a change of language the record still has the old one, which would come back to the menus.
    const profile = shown?.language ? { ...shown, language } : shown;
    void ask('syncSessionProfile', profile as SessionProfile | undefined);
  }, [theme, user, language]);
  useEffect(() => {
    if (!id) return;
    productTelemetry.syncTelemetryConsent(telemetryConsent);
    productTelemetry.identifyUser(id, { email, created_at: createdAt });
  }, [id, telemetryConsent, email, createdAt]);
  return theme;
};

const Screens = () => (
  <Suspense fallback={<FallbackSpinner />}>
    <Routes>
      {isTestMode && <Route path="/keyboard-test" element={<KeyboardSweep />} />}
      <Route path="/auth/*" element={<AuthRoutes />} />
      <Route path="/logout" element={<LogoutScreen />} />
      <Route element={<WhileSignedIn />}>
        <Route path="/notices-and-acknowledgements" element={<NoticesPage />} />
        <Route path="/*" element={<DashboardLayout />} />
      </Route>
    </Routes>
  </Suspense>
);

const App = () => {
  const [failed, setFailed] = useState(false);
  const loading = useShared((state) => state.generalReducer.loading);
  const theme = useSharedAccount();
  useStart(setFailed);

  return (
    <I18nProvider>
      {/* The self-test answers the hotkey itself. */}
      {!isSelfTest() && (
        <Suspense fallback={null}>
          <ExpansionNotices />
        </Suspense>
      )}
      {loading ? <LoadingScreen /> : <Loaded theme={theme} failed={failed} />}
    </I18nProvider>
  );
};

/** Not drawn anew with each account record and language: its parts follow what they show. */
const Loaded = memo(({ theme, failed }: { theme: string; failed: boolean }) => (
  <WindowTheme>
    <StillWhileHidden />
    {failed ? (
      <ServerErrorScreen />
    ) : (
      <ErrorBoundary>
        <div id="app-container" className={theme}>
          <LanguageProvider>
            <Screens />
            <GlobalSnackbar />
            <GlobalModal />
            <LeaveQuestion />
          </LanguageProvider>
        </div>
      </ErrorBoundary>
    )}
  </WindowTheme>
));

export default App;
