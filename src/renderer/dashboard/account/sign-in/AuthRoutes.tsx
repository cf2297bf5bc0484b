/** The screens of those who aren't signed in. */
import { useEffect } from 'react';
import { Navigate, Route, Routes } from 'react-router';
import { authService } from '#renderer/foundation/authService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { hasStoredAccount } from '../session/hasStoredAccount.ts';
import { CreateAccountWrapper } from './CreateAccountWrapper.tsx';
import { ForgotPasswordWrapper } from './ForgotPasswordWrapper.tsx';
import { LoginWrapper } from './LoginWrapper.tsx';
import { WelcomeScreen } from './WelcomeScreen.tsx';

const FIRST_LAUNCH_KEY = 'zq_first_launch_tracked';

/** The first screen is reported once for each load of the page. */
let authScreenTracked = false;

const firstScreen = () => (hasStoredAccount() ? 'login' : 'welcome');
const isSignedIn = () => Boolean(authService.userIsAuthenticated()) || authService.isAuthenticated();

const reportFirstScreen = () => {
  const screen = firstScreen();
  try {
    if (!authService.getLocalStorageItem(FIRST_LAUNCH_KEY)) {
      authService.setLocalStorageItem(FIRST_LAUNCH_KEY, new Date().toISOString());
      track('app_first_launch', { screen });
    }
  } catch {
    // Without storage every launch would look like the first.
  }
  if (!authScreenTracked) track('auth_screen_shown', { screen });
  authScreenTracked = true;
};

export const AuthRoutes = () => {
  const signedIn = isSignedIn();
  // biome-ignore lint/correctness/useExhaustiveDependencies: how things stand when these screens open
  useEffect(() => {
    if (!signedIn) reportFirstScreen();
  }, []);

  if (signedIn) return <Navigate to="/" replace />;
  return (
    <Routes>
      <Route index element={<Navigate to={firstScreen()} replace />} />
      <Route path="welcome" element={<WelcomeScreen />} />
      <Route path="login" element={<LoginWrapper />} />
      <Route path="forgot-password" element={<ForgotPasswordWrapper />} />
      <Route path="create-account" element={<CreateAccountWrapper />} />
    </Routes>
  );
};
