import Box from '@mui/material/Box';
import { useCallback, useEffect } from 'react';
import { Navigate, Outlet, Route, Routes, useLocation } from 'react-router';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { getSharedTeamsAvailable, getTeamsCount } from '#renderer/dashboard/data/teamActions.ts';
import { TeamSnippets } from '#renderer/dashboard/library/list/TeamSnippets.tsx';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { ScreenTabs } from '#renderer/ui/ScreenTabs.tsx';
import { SharedTeamsListWrapper } from './SharedTeamsListWrapper.tsx';
import { TeamsListWrapper } from './TeamsListWrapper.tsx';
import { TeamWrapper } from './TeamWrapper.tsx';
import { useCount } from './useCount.ts';

const TabFrame = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { pathname } = useLocation();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const { refreshTeams, sharedTeamsAvailable } = useDashboard((state) => state.teamsReducer);
  const led = useCount(
    useCallback(() => dispatch(getTeamsCount({ userId, type: 'TEAM' })), [dispatch, userId]),
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: another stamp means that teams have come or gone
  useEffect(() => void dispatch(getSharedTeamsAvailable({ userId })), [dispatch, userId, refreshTeams]);
  const recount = led.reload;
  // biome-ignore lint/correctness/useExhaustiveDependencies: on the other tabs teams are made and deleted
  useEffect(() => void recount(), [recount, pathname, refreshTeams]);

  const needsOwn = led.count ? undefined : t('teams.noTeamsAvailable');
  const needsShared = sharedTeamsAvailable ? undefined : t('teams.noSharedTeamsYet');
  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', height: '100%' }}>
      <ScreenTabs
        label={t('teams.tabsAriaLabel')}
        tabs={[
          { label: t('teams.myTeams'), path: '/teams/list' },
          { label: t('teams.myTeamsResources'), path: '/teams/resources', unavailable: needsOwn },
          { label: t('teams.teamsSharedWithMe'), path: '/teams/shared-list', unavailable: needsShared },
          {
            label: t('teams.sharedTeamResources'),
            path: '/teams/shared-resources',
            unavailable: needsShared,
          },
        ]}
      />
      <Outlet />
    </Box>
  );
};

/** The teams that the user leads, those that others share, and the snippets of both. */
const TeamsWrapper = () => (
  <Routes>
    <Route element={<TabFrame />}>
      <Route path="list" element={<TeamsListWrapper />} />
      <Route path="resources" element={<TeamSnippets key="own" scope="selfTeams" />} />
      <Route path="shared-list" element={<SharedTeamsListWrapper />} />
      <Route path="shared-resources" element={<TeamSnippets key="shared" scope="isShared" />} />
    </Route>
    <Route path="add" element={<TeamWrapper />} />
    <Route path=":teamId" element={<TeamWrapper />} />
    <Route path="*" element={<Navigate to="/teams/list" replace />} />
  </Routes>
);

export default TeamsWrapper;
