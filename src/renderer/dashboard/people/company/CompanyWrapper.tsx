import Box from '@mui/material/Box';
import { useCallback, useEffect, useState } from 'react';
import { Navigate, Route, Routes, useNavigate } from 'react-router';
import { adminGetACompany } from '#renderer/dashboard/data/adminActions.ts';
import type { Company } from '#renderer/dashboard/data/adminRecords.ts';
import { exitCompany } from '#renderer/dashboard/data/companyUserActions.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { getCompanyTeamsCount } from '#renderer/dashboard/data/teamActions.ts';
import { TeamSnippets } from '#renderer/dashboard/library/list/TeamSnippets.tsx';
import { companyIdOf, isCompanyAdmin } from '#renderer/foundation/account.ts';
import { getUser } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { ScreenTabs } from '#renderer/ui/ScreenTabs.tsx';
import { accentColor } from '#renderer/ui/theme.ts';
import { useChange } from '#renderer/ui/useChange.ts';
import { STOP_SIGN, useConfirm } from '#renderer/ui/useConfirm.tsx';
import type { TextIn } from '#shared/translationTable.ts';
import { TeamPage } from '../teams/TeamPage.tsx';
import { CompanyDetailsWrapper } from './CompanyDetailsWrapper.tsx';
import { CompanyTeamsWrapper } from './CompanyTeamsWrapper.tsx';
import { CompanyUsersManagementWrapper } from './CompanyUsersManagementWrapper.tsx';
import { useCompanyContents } from './useCompanyContents.ts';

/** The record of the company that the account belongs to now; never another one's. */
const useOwnCompany = () => {
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const companyId = companyIdOf(user);
  /** Null when the company could not be read. */
  const [company, setCompany] = useState<Company | null>();
  const load = useCallback(async () => {
    if (!companyId) return;
    const reply = await dispatch(adminGetACompany(companyId));
    const found = reply?.data.data as Company | undefined;
    // After a failure what stood there stays.
    setCompany((before) => found ?? before ?? null);
  }, [dispatch, companyId]);
  useEffect(() => void load(), [load]);
  // Whoever changes the company has its people's accounts read again.
  useChange(user, load);
  const isOwn = company && String(company.id) === String(companyId);
  return { company: isOwn ? company : company === null ? null : undefined, reload: load };
};

const CompanyWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const user = useShared((state) => state.usersReducer.user);
  const companyId = companyIdOf(user);
  const isAdmin = isCompanyAdmin(user);
  const { companyTeamsCount, refreshTeams } = useDashboard((state) => state.teamsReducer);
  const { company, reload } = useOwnCompany();
  const [ask, dialog] = useConfirm();
  const contentsOf = useCompanyContents();

  // biome-ignore lint/correctness/useExhaustiveDependencies: another stamp means that teams have come or gone
  useEffect(() => {
    void dispatch(getCompanyTeamsCount({ type: 'COMPANY', companyId }));
  }, [dispatch, companyId, refreshTeams]);

  const askToExit = (
    { title, done, content }: { title: TextIn<'company'>; done: TextIn<'company'>; content?: string },
    more: { deletesCompany?: true } = {},
  ) =>
    ask({
      title: `${STOP_SIGN} ${t(`company.${title}`)}`,
      ...(content && { content }),
      run: () => dispatch(exitCompany(companyId, { userId: user?.id, ...more })),
      after: () => {
        if (user?.id) void dispatch(getUser(user.id)).catch(() => undefined);
        void navigate('/dashboard');
        dispatch(setSnackbarMessage(t(`company.${done}`), 'success'));
      },
    });
  const leave = () => askToExit({ title: 'leaveCompanyConfirm', done: 'youLeftCompany' });
  const remove = async () => {
    // Others may have joined, and written, since this screen was opened.
    const latest = (await dispatch(adminGetACompany(companyId ?? '')))?.data.data as Company | undefined;
    const content = contentsOf(latest ?? company);
    askToExit({ title: 'deleteCompanyConfirm', done: 'companyDeleted', content }, { deletesCompany: true });
  };

  const tabs = [
    ...(isAdmin
      ? [
          { label: t('company.tabDetails'), path: '/company/details' },
          { label: t('company.tabUsersManagement'), path: '/company/users' },
        ]
      : []),
    { label: t('company.tabTeams'), path: '/company/teams' },
    {
      label: t('company.tabResources'),
      path: '/company/resources',
      unavailable: companyTeamsCount ? undefined : t('company.noCompanyTeamsAvailable'),
    },
  ];
  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', height: '100%' }}>
      <PageHeader
        title={
          <>
            {t('company.title')}{' '}
            <Box component="bdi" sx={{ color: accentColor, overflowWrap: 'anywhere' }}>
              {company?.name ?? user?.company?.name}
            </Box>
          </>
        }
        actions={
          !isAdmin && (
            <AppButton
              className="main-btn-error-quiet"
              title={t('company.exitCompanyTooltip')}
              onClick={leave}
            >
              {t('company.leaveCompany')}
            </AppButton>
          )
        }
      />
      <ScreenTabs label={t('company.tabsAria')} tabs={tabs} />
      <Routes>
        {isAdmin && (
          <>
            <Route
              path="details"
              element={
                <CompanyDetailsWrapper company={company} onReload={reload} onDelete={() => void remove()} />
              }
            />
            <Route path="users/*" element={<CompanyUsersManagementWrapper />} />
          </>
        )}
        <Route path="teams" element={<CompanyTeamsWrapper />} />
        {isAdmin && <Route path="teams/add" element={<TeamPage kind="company" mayEdit />} />}
        <Route path="teams/:teamId" element={<TeamPage kind="company" mayEdit={isAdmin} />} />
        <Route path="resources" element={<TeamSnippets scope="company" />} />
        <Route path="*" element={<Navigate to={tabs[0]!.path} replace />} />
      </Routes>
      {dialog}
    </Box>
  );
};

export default CompanyWrapper;
