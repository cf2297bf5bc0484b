import Box from '@mui/material/Box';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import { adminGetUser } from '#renderer/dashboard/data/adminActions.ts';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { useAdmin } from '#renderer/dashboard/data/adminStore.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { UserAIErrorsTable } from '../errors/UserAIErrorsTable.tsx';
import { pathOfTab } from '../frame/adminTabs.ts';
import { PersonalSnippetsSummary } from './PersonalSnippetsSummary.tsx';
import { UserDetails } from './UserDetails.tsx';
import { UserStatisticsPanel } from './UserStatisticsPanel.tsx';
import { userFacts } from './userColumns.tsx';

const USERS_TAB = 1;
const Facts = ({ user }: { user: AdminAccount }) => {
  const t = useTranslate();
  return (
    <Box
      component="dl"
      sx={{
        display: 'grid',
        gridTemplateColumns: 'repeat(auto-fit, minmax(160px, 1fr))',
        gap: 2,
        m: 0,
        mb: 1,
        '& dt': { typography: 'caption', color: 'text.secondary' },
        '& dd': { m: 0, overflowWrap: 'anywhere' },
      }}
    >
      {userFacts(user, t).map(([name, value]) => (
        <div key={name}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </Box>
  );
};

const EditUserPage = () => {
  const { userId = '' } = useParams();
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const stored = useAdmin((state) => state.userDetails);
  const [failed, setFailed] = useState(false);
  const [tab, setTab] = useState(0);
  const [loadedId, setLoadedId] = useState('');

  const load = useCallback(async () => {
    setFailed(false);
    if (await dispatch(adminGetUser(userId))) setLoadedId(userId);
    else setFailed(true);
  }, [dispatch, userId]);
  useEffect(() => void load(), [load]);

  const back = {
    label: t('adminDashboard.users.backToUsers'),
    onClick: () => void navigate(pathOfTab(USERS_TAB)),
  };
  // The store may still hold the account opened before, or this one as it was then.
  const user = String(stored.id) === userId && loadedId === userId ? (stored as AdminAccount) : null;
  if (!user) {
    return (
      <>
        <PageHeader title={t('adminDashboard.users.editUser')} back={back} />
        {failed ? <ErrorState onRetry={() => void load()} /> : <Loader />}
      </>
    );
  }
  const tabs: [name: string, content: ReactNode][] = [
    [t('adminDashboard.users.userDetailsTab'), <UserDetails key={userId} user={user} onChanged={load} />],
    [t('adminDashboard.users.statisticsTab'), <UserStatisticsPanel key="" userId={userId} user={user} />],
    [t('adminDashboard.users.snippetsTab'), <PersonalSnippetsSummary key="" userId={userId} />],
    [t('adminDashboard.users.aiErrorsTab'), <UserAIErrorsTable key="" userId={userId} />],
  ];
  return (
    <>
      <PageHeader
        title={<bdi>{user.fullName || user.email}</bdi>}
        lead={`${user.email} · #${user.id}`}
        back={back}
      />
      <Facts user={user} />
      <Tabs value={tab} onChange={(_, next: number) => setTab(next)} sx={{ mb: 3 }}>
        {tabs.map(([name], place) => (
          <Tab key={name} label={name} id={`user-tab-${place}`} aria-controls={`user-panel-${place}`} />
        ))}
      </Tabs>
      {tabs.map(([name, panel], place) =>
        // The form keeps what was typed while another tab is looked at.
        place === 0 || place === tab ? (
          <Box
            key={name}
            id={`user-panel-${place}`}
            role="tabpanel"
            aria-labelledby={`user-tab-${place}`}
            hidden={place !== tab}
          >
            {panel}
          </Box>
        ) : null,
      )}
    </>
  );
};

export default EditUserPage;
