import Box from '@mui/material/Box';
import { Suspense } from 'react';
import { Navigate, Route, Routes, useNavigate } from 'react-router';
import { useShared } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import Loader from '../../ui/Loader.tsx';
import { ParentScreen } from '../../ui/PageHeader.tsx';
import { around } from './around.ts';
import { dashboardRoutes, homeOf, type RouteEntry, routesFor } from './dashboardRoutes.ts';
import { Header } from './Header.tsx';
import { Navigation } from './Navigation.tsx';
import { PrivateRoute } from './PrivateRoute.tsx';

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
  const routes = routesFor(useShared((state) => state.usersReducer.user));
  const home = homeOf(routes);
  return (
    <Box sx={{ display: 'flex', height: '100vh' }}>
      <Navigation routes={routes} />
      <Box sx={{ display: 'flex', flexDirection: 'column', flex: 1, minWidth: 0 }}>
        <Header />
        {around.strips.map((Strip, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a fixed table
          <Strip key={at} />
        ))}
        <Box
          component="main"
          sx={{
            flex: 1,
            minHeight: 0,
            overflow: 'auto',
            scrollbarGutter: 'stable',
            p: 4,
            // A screen that scrolls by itself has its scrollbar there.
            '&:has(> [data-scrolls-itself])': { scrollbarGutter: 'auto' },
            // What stands freely in it scrolls with it, not with the window.
            position: 'relative',
          }}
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
    </Box>
  );
};

/** What a signed-in user sees around every screen. */
export const DashboardLayout = () => (
  <PrivateRoute>
    <SignedInFrame />
  </PrivateRoute>
);
