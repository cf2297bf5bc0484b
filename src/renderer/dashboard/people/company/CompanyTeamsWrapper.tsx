import Add from '@mui/icons-material/Add';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useCallback, useState } from 'react';
import { useNavigate } from 'react-router';
import {
  deleteCompanyTeam,
  getCompanyTeams,
  getCompanyTeamsCount,
  resetTeams,
} from '#renderer/dashboard/data/teamActions.ts';
import type { Team } from '#renderer/dashboard/data/teamRecords.ts';
import { useTeamNews } from '#renderer/dashboard/data/useTeamNews.ts';
import { companyIdOf, isCompanyAdmin, limitOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { QuantityProgressBar } from '#renderer/ui/QuantityProgressBar.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import type { TableSort } from '#renderer/ui/table/tableQuery.ts';
import { useGrowingRows } from '#renderer/ui/table/useGrowingRows.ts';
import { STOP_SIGN, useConfirm } from '#renderer/ui/useConfirm.tsx';
import { TeamRows } from '../teams/TeamRows.tsx';
import { TeamSearch } from '../teams/TeamSearch.tsx';
import { TitleWithInfo } from '../teams/TitleWithInfo.tsx';
import { useCount } from '../teams/useCount.ts';

const PAGE_SIZE = 20;

interface Props {
  defaultSort?: string;
  defaultSortDirection?: 'asc' | 'desc';
}

/** A company's teams: its administrator runs them, everybody else sees those that they are in. */
export const CompanyTeamsWrapper = ({ defaultSort = 'createdAt', defaultSortDirection = 'desc' }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const user = useShared((state) => state.usersReducer.user);
  const isAdmin = isCompanyAdmin(user);
  const companyId = companyIdOf(user);
  const userId = user?.id;
  const [query, setQuery] = useState<TableSort & { q: string }>({
    q: '',
    orderBy: defaultSort,
    orderDirection: defaultSortDirection,
  });
  const load = useCallback(
    (page: number) => {
      if (page === 0) dispatch(resetTeams());
      const whose = { userId, companyId, type: 'COMPANY', infiniteScroll: true } as const;
      return dispatch(getCompanyTeams({ ...query, page, pageSize: PAGE_SIZE, ...whose }));
    },
    [dispatch, query, userId, companyId],
  );
  const teams = useGrowingRows<Team>(load);
  const counted = useCount(
    useCallback(() => dispatch(getCompanyTeamsCount({ type: 'COMPANY', companyId })), [dispatch, companyId]),
  );
  const [ask, dialog] = useConfirm();
  const { count } = counted;

  const { reload } = teams;
  const recount = counted.reload;
  const refresh = useCallback(() => {
    void reload();
    void recount();
  }, [reload, recount]);
  useTeamNews(() => {
    void teams.refresh();
    void recount();
  });

  const open = ({ id }: Team) => void navigate(`/company/teams/${id}`);
  const create = () => void navigate('/company/teams/add');
  const remove = ({ id, name }: Team) =>
    ask({
      title: `${STOP_SIGN} ${t('company.deleteTeamConfirm')}`,
      content: name,
      run: () => dispatch(deleteCompanyTeam(id)),
      reload: refresh,
      after: () => void dispatch(setSnackbarMessage(t('company.teamDeletedSuccess'), 'success')),
    });

  const content = () => {
    if (teams.failed && teams.isFirst) return <ErrorState onRetry={refresh} />;
    if (teams.rows.length)
      return (
        <TeamRows
          label={t('company.companyTeams')}
          group="company"
          teams={teams.rows}
          onOpen={open}
          actions={(team) => (
            <>
              <RowAction
                label={t(isAdmin ? 'common.edit' : 'company.tabDetails')}
                of={team.name}
                onPress={() => open(team)}
              >
                {isAdmin ? <EditOutlined /> : <VisibilityOutlined />}
              </RowAction>
              {isAdmin && (
                <RowAction label={t('common.delete')} of={team.name} onPress={() => remove(team)}>
                  <DeleteOutlined />
                </RowAction>
              )}
            </>
          )}
        />
      );
    if (teams.loading || count === undefined) return null;
    if (count > 0)
      return (
        <EmptyState icon={<GroupsOutlined />} title={t('company.noCompanyTeamsAvailable')}>
          {!isAdmin && t('company.contactCompanyForTeams')}
        </EmptyState>
      );
    if (!isAdmin) return <EmptyState icon={<GroupsOutlined />} title={t('company.noTeamsContactCompany')} />;
    return (
      <EmptyState icon={<GroupsOutlined />} title={t('company.noTeamsYetClick')}>
        <AppButton className="main-btn-primary" onClick={create} style={{ margin: '1rem 0' }}>
          {t('company.createFirstCompanyTeam')}
        </AppButton>
        <div>{t('company.buttonToStartTeams')}</div>
      </EmptyState>
    );
  };

  return (
    <Box sx={{ display: 'grid', gap: 2 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 2 }}>
        <Typography variant="h5" component="h2" sx={{ flex: 1 }}>
          <TitleWithInfo
            title={t('company.companyTeams')}
            info={t(isAdmin ? 'company.moreInfoAdmin' : 'company.moreInfoMember')}
          />
        </Typography>
        {isAdmin && (
          <>
            <QuantityProgressBar
              loader={counted.loading && count === undefined}
              value={count}
              max={limitOf(user, 'companyMaxTeams') ?? 0}
              entity={t('teams.entityTeams')}
            />
            <AppButton className="main-btn-primary" icon={<Add />} onClick={create}>
              {t('company.createCompanyTeam')}
            </AppButton>
          </>
        )}
      </Box>
      {count !== 0 && (
        <TeamSearch
          group="company"
          label={t('company.searchByTeamName')}
          sortLabel={t('company.sortCompanyTeams')}
          query={query}
          onQuery={(change) => setQuery((before) => ({ ...before, ...change }))}
        />
      )}
      {content()}
      <div ref={teams.endRef}>
        {(teams.loading || teams.hasMore) && !teams.failed && !(teams.rows.length && !teams.hasMore) && (
          <Loader padding="2rem" />
        )}
      </div>
      {dialog}
    </Box>
  );
};
