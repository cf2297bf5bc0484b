import Box from '@mui/material/Box';
import { lazy, Suspense, useEffect } from 'react';
import { Navigate, Route, Routes, useNavigate } from 'react-router';
import { useSpeechCreditAutoSwitch } from '#renderer/credits/speechCreditSwitch.ts';
import { healStarterPrefixesIfNeeded } from '#renderer/dashboard/library/healStarterPrefixes.ts';
import { useAppDispatch, useShared } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import Loader from '../../ui/Loader.tsx';
import { ParentScreen } from '../../ui/PageHeader.tsx';
import { AskForConsent } from '../consent/AskForConsent.tsx';
import { KeptSnippets } from '../kept/KeptSnippets.tsx';
import { MaintenanceBanner } from '../maintenance/MaintenanceBanner.tsx';
import { SuggestionMessages } from '../triggers/SuggestionMessages.tsx';
import { UpdateBanner } from '../update/UpdateNotices.tsx';
import { useDownloadedUpdate } from '../update/useDownloadedUpdate.ts';
import { dashboardRoutes, homeOf, type RouteEntry, routesFor } from './dashboardRoutes.ts';
import { EmailConfirmBanner } from './EmailConfirmBanner.tsx';
import { Header } from './Header.tsx';
import { Navigation } from './Navigation.tsx';
import { PrivateRoute } from './PrivateRoute.tsx';
import { TokenExpiryBar } from './TokenExpiryBar.tsx';

const ExpansionNotices = lazy(() => import('../notices/ExpansionNotices.tsx'));

const Screen = ({ route: { component: Shown, parent } }: { route: RouteEntry }) => {
  const t = useTranslate();
  const navigate = useNavigate();
  const above = dashboardRoutes.find(({ path }) => path === parent);
  const back = above && { label: t(above.nameKey), onClick: () => void navigate(above.path) };
  return (
    <ParentScreen value={back}>
      <Shown />
    </ParentScreen>
  );
};

const SignedInFrame = () => {
  const dispatch = useAppDispatch();
  useEffect(() => dispatch(healStarterPrefixesIfNeeded()), [dispatch]);
  useSpeechCreditAutoSwitch();
  const routes = routesFor(useShared((state) => state.usersReducer.user));
  const home = homeOf(routes);
  const update = useDownloadedUpdate();
  return (
    <Box sx={{ display: 'flex', height: '100vh' }}>
      <Navigation routes={routes} />
      <Box sx={{ display: 'flex', flexDirection: 'column', flex: 1, minWidth: 0 }}>
        <Header update={update} />
        <MaintenanceBanner />
        <UpdateBanner update={update} />
        <EmailConfirmBanner />
        <KeptSnippets />
        <Box
          component="main"
          sx={{ flex: 1, minHeight: 0, overflow: 'auto', scrollbarGutter: 'stable', p: 4 }}
        >
          <Suspense fallback={<Loader />}>
            <Routes>
              {routes.map((route) => (
                <Route key={route.path} path={`${route.path}/*`} element={<Screen route={route} />} />
              ))}
              <Route path="*" element={home ? <Navigate to={home} replace /> : <Loader />} />
            </Routes>
          </Suspense>
        </Box>
      </Box>
      <TokenExpiryBar />
      <AskForConsent />
      <SuggestionMessages />
      <Suspense fallback={null}>
        <ExpansionNotices />
      </Suspense>
    </Box>
  );
};

/** What a signed-in user sees around every screen. */
export const DashboardLayout = () => (
  <PrivateRoute>
    <SignedInFrame />
  </PrivateRoute>
);
