import Add from '@mui/icons-material/Add';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import { useCallback } from 'react';
import { useNavigate } from 'react-router';
import { deleteTeam, getTeams, getTeamsCount } from '#renderer/dashboard/data/teamActions.ts';
import type { Team } from '#renderer/dashboard/data/teamRecords.ts';
import { useTeamNews } from '#renderer/dashboard/data/useTeamNews.ts';
import { limitOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { QuantityProgressBar } from '#renderer/ui/QuantityProgressBar.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { STOP_SIGN, useConfirm } from '#renderer/ui/useConfirm.tsx';
import { PagedTeams } from './PagedTeams.tsx';
import { TitleWithInfo } from './TitleWithInfo.tsx';
import { useCount } from './useCount.ts';

interface Props {
  defaultSort?: string;
  defaultSortDirection?: 'asc' | 'desc';
}

/** The teams that the user leads. */
export const TeamsListWrapper = ({ defaultSort = 'createdAt', defaultSortDirection = 'desc' }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const user = useShared((state) => state.usersReducer.user);
  const userId = user?.id;
  const max = limitOf(user, 'maxTeams');
  const counted = useCount(
    useCallback(() => dispatch(getTeamsCount({ userId, type: 'TEAM' })), [dispatch, userId]),
  );
  const { table, reload, refresh } = useServerTable<Team>({
    first: { orderBy: defaultSort, orderDirection: defaultSortDirection },
    load: (query) => dispatch(getTeams({ ...query, userId, type: 'TEAM' })),
    of: userId,
  });
  useTeamNews(() => {
    void refresh();
    void counted.reload();
  });
  const [ask, dialog] = useConfirm();
  const { count } = counted;

  const open = ({ id }: Team) => void navigate(`/teams/${id}`);
  const create = () => void navigate('/teams/add');
  const remove = ({ id, name }: Team) =>
    ask({
      title: `${STOP_SIGN} ${t('teams.deleteTeamConfirm')}`,
      content: name,
      run: () => dispatch(deleteTeam(id)),
      reload: () => {
        void reload();
        void counted.reload();
      },
      after: () => void dispatch(setSnackbarMessage(t('teams.teamDeleted'), 'success')),
    });

  return (
    <>
      <PageHeader
        title={
          <TitleWithInfo
            title={t('teams.manageTeams')}
            info={t('teams.manageTeamsTooltip', { maxTeams: max ?? '' })}
          />
        }
        actions={
          <>
            {max !== undefined && (
              <QuantityProgressBar
                loader={counted.loading && count === undefined}
                value={count}
                max={max}
                entity={t('teams.entityTeams')}
              />
            )}
            <AppButton
              className="main-btn-primary"
              icon={<Add />}
              disabled={max !== undefined && count !== undefined && count >= max}
              onClick={create}
            >
              {t('teams.createTeam')}
            </AppButton>
          </>
        }
      />
      <PagedTeams
        table={table}
        count={count}
        label={t('teams.myTeams')}
        searchLabel={t('teams.searchByTeamName')}
        sortLabel={t('teams.sortTeams')}
        onOpen={open}
        actions={(team) => (
          <>
            <RowAction label={t('common.edit')} of={team.name} onPress={() => open(team)}>
              <EditOutlined />
            </RowAction>
            <RowAction label={t('common.delete')} of={team.name} onPress={() => remove(team)}>
              <DeleteOutlined />
            </RowAction>
          </>
        )}
        none={
          <EmptyState icon={<GroupsOutlined />} title={t('teams.noTeamsYet')}>
            <AppButton className="main-btn-primary" onClick={create} style={{ margin: '1rem 0' }}>
              {t('teams.createFirstTeam')}
            </AppButton>
            <div>{t('teams.buttonToStartTeams')}</div>
          </EmptyState>
        }
      />
      {dialog}
    </>
  );
};
