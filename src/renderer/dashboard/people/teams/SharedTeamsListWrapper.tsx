import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import LogoutOutlined from '@mui/icons-material/LogoutOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import { useCallback } from 'react';
import { useNavigate } from 'react-router';
import {
  getSharedTeams,
  getSharedTeamsCount,
  refreshSharedTeams,
  removeUserFromTeam,
} from '#renderer/dashboard/data/teamActions.ts';
import type { Team } from '#renderer/dashboard/data/teamRecords.ts';
import { useTeamNews } from '#renderer/dashboard/data/useTeamNews.ts';
import { limitOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { QuantityProgressBar } from '#renderer/ui/QuantityProgressBar.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { STOP_SIGN, useConfirm } from '#renderer/ui/useConfirm.tsx';
import { PagedTeams } from './PagedTeams.tsx';
import { TitleWithInfo } from './TitleWithInfo.tsx';
import { snippetsOfTeam } from './teamPaths.ts';
import { useCount } from './useCount.ts';

/** The list goes first: its end would ask for the teams again. */
const AFTER_LEAVING_MS = 300;

interface Props {
  defaultSort?: string;
  defaultSortDirection?: 'asc' | 'desc';
}

/** The teams of others that the user has joined. */
export const SharedTeamsListWrapper = ({
  defaultSort = 'createdAt',
  defaultSortDirection = 'desc',
}: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const user = useShared((state) => state.usersReducer.user);
  const userId = user?.id;
  const counted = useCount(
    useCallback(async () => {
      // Without the search: a text that matches nothing is no reason to leave.
      const reply = await dispatch(getSharedTeamsCount({ userId, type: 'TEAM' }));
      if (reply?.data.data === 0) {
        void navigate('/teams/list');
        setTimeout(() => dispatch(refreshSharedTeams()), AFTER_LEAVING_MS);
      }
      return reply;
    }, [dispatch, navigate, userId]),
  );
  const { table, reload, refresh } = useServerTable<Team>({
    first: { orderBy: defaultSort, orderDirection: defaultSortDirection },
    load: (query) => dispatch(getSharedTeams({ ...query, userId, type: 'TEAM' })),
    of: userId,
  });
  const [ask, dialog] = useConfirm();

  const reloadCount = counted.reload;
  useTeamNews(() => {
    void refresh();
    void reloadCount();
  });

  const open = (team: Team) => void navigate(snippetsOfTeam('/teams/shared-resources', team));
  const leave = ({ id, name }: Team) =>
    ask({
      title: `${STOP_SIGN} ${t('teams.leaveTeamConfirm', { teamName: name })}`,
      run: () => dispatch(removeUserFromTeam(id)),
      after: () => void dispatch(setSnackbarMessage(t('teams.leftTeam'), 'success')),
      reload: () => {
        if (table.query.page > 0) table.onQuery({ page: 0 });
        else void reload();
        void reloadCount();
      },
    });

  return (
    <>
      <PageHeader
        title={
          <TitleWithInfo title={t('teams.teamsSharedWithYou')} info={t('teams.teamsSharedWithYouTooltip')} />
        }
        actions={
          <QuantityProgressBar
            loader={counted.loading && counted.count === undefined}
            value={counted.count}
            max={limitOf(user, 'maxSharedTeams') ?? 0}
            entity={t('teams.entityTeams')}
          />
        }
      />
      <PagedTeams
        table={table}
        count={counted.count}
        label={t('teams.teamsSharedWithMe')}
        searchLabel={t('teams.searchBySharedTeamName')}
        sortLabel={t('teams.sortSharedTeams')}
        onOpen={open}
        actions={(team) => (
          <>
            <RowAction label={t('teams.viewResources')} of={team.name} onPress={() => open(team)}>
              <VisibilityOutlined />
            </RowAction>
            <RowAction label={t('teams.leaveTeam')} of={team.name} onPress={() => leave(team)}>
              <LogoutOutlined />
            </RowAction>
          </>
        )}
        none={<EmptyState icon={<GroupsOutlined />} title={t('teams.noSharedTeamsYet')} />}
      />
      {dialog}
    </>
  );
};
