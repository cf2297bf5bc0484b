import Add from '@mui/icons-material/Add';
import PersonRemoveOutlined from '@mui/icons-material/PersonRemoveOutlined';
import Refresh from '@mui/icons-material/Refresh';
import Avatar from '@mui/material/Avatar';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { type ReactNode, useCallback, useState } from 'react';
import type { Team, TeamUser } from '#renderer/dashboard/data/teamRecords.ts';
import {
  getTeamUsersCount,
  getTeamUsersData,
  resetTeamUsers,
} from '#renderer/dashboard/data/teamUserActions.ts';
import { useTeamNews } from '#renderer/dashboard/data/useTeamNews.ts';
import { companyIdOf, limitOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import { initialsOf } from '#renderer/ui/initialsOf.ts';
import Loader from '#renderer/ui/Loader.tsx';
import { QuantityProgressBar } from '#renderer/ui/QuantityProgressBar.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { SearchRow } from '#renderer/ui/table/SearchRow.tsx';
import { useGrowingRows } from '#renderer/ui/table/useGrowingRows.ts';
import { STOP_SIGN, useConfirm } from '#renderer/ui/useConfirm.tsx';
import { AddColleague } from './AddColleague.tsx';
import { AddMember } from './AddMember.tsx';
import { TEAM_KINDS, type TeamKind } from './teamKinds.ts';
import { useCount } from './useCount.ts';

const Person = ({
  name,
  email,
  mark,
  end,
}: {
  name: string;
  email: string;
  mark?: string;
  end: ReactNode;
}) => (
  <Box
    component="li"
    sx={{ display: 'flex', alignItems: 'center', gap: 1.5, py: 1, borderTop: 1, borderColor: 'divider' }}
  >
    <Avatar
      aria-hidden
      sx={{
        width: 32,
        height: 32,
        fontSize: '1.2rem',
        fontWeight: 700,
        bgcolor: 'action.selected',
        color: 'inherit',
      }}
    >
      {name ? initialsOf(name) : email.slice(0, 2).toUpperCase()}
    </Avatar>
    <Box sx={{ flex: 1, minWidth: 0 }}>
      <Typography noWrap title={name || email} sx={{ fontWeight: 700 }}>
        <bdi>{name || email}</bdi>
      </Typography>
      {(name || mark) && (
        <Typography
          variant="body2"
          color="textSecondary"
          title={email}
          sx={{ display: 'flex', gap: '0.5ch', whiteSpace: 'nowrap' }}
        >
          {name && <bdi style={{ overflow: 'hidden', textOverflow: 'ellipsis' }}>{email}</bdi>}
          {mark && <span>{`(${mark})`}</span>}
        </Typography>
      )}
    </Box>
    {end}
  </Box>
);

interface Props {
  kind: TeamKind;
  mayEdit: boolean;
  team: Team;
}

export const TeamMembers = ({ kind, mayEdit, team }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const companyId = companyIdOf(user);
  const { isCompany, maxMembers, removeUser, texts } = TEAM_KINDS[kind];
  const [q, setQ] = useState('');
  const [adding, setAdding] = useState(false);
  /** The people who can be chosen are others after each change. */
  const [changes, setChanges] = useState(0);
  const [ask, dialog] = useConfirm();

  const whose = { teamId: team.id, ...(isCompany && { companyId }) };
  // biome-ignore lint/correctness/useExhaustiveDependencies: `whose` is another one with these
  const load = useCallback(
    (page: number) => {
      if (page === 0) dispatch(resetTeamUsers());
      const query = { ...whose, q, page, pageSize: appConfig.pageSize };
      return dispatch(
        getTeamUsersData({ ...query, orderDirection: 'desc', orderBy: 'created_at' }, isCompany),
      );
    },
    [dispatch, team.id, isCompany, companyId, q],
  );
  const members = useGrowingRows<TeamUser>(load);
  const counted = useCount(
    // biome-ignore lint/correctness/useExhaustiveDependencies: as above
    useCallback(
      () => dispatch(getTeamUsersCount(whose, isCompany)),
      [dispatch, team.id, isCompany, companyId],
    ),
  );
  useTeamNews(() => {
    void members.refresh();
    void counted.reload();
    setChanges((before) => before + 1);
  });
  const refresh = () => {
    void members.reload();
    void counted.reload();
    setChanges((before) => before + 1);
  };
  const answered = (added: boolean) => {
    refresh();
    if (added) dispatch(setSnackbarMessage(t(texts.memberAdded), 'success'));
  };
  const remove = ({ id, email }: TeamUser) =>
    ask({
      title: `${STOP_SIGN} ${t(`${kind}.removeMemberConfirm`, { email })}`,
      run: () => dispatch(removeUser(id, team.id)),
      reload: refresh,
      after: () => void dispatch(setSnackbarMessage(t(texts.memberRemoved), 'success')),
    });

  const leader = team.User?.full_name ?? team.leaderFullName ?? '';
  const Form = isCompany ? AddColleague : AddMember;
  return (
    <Box component="section" aria-labelledby="team-members" sx={{ maxWidth: 760 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1, mb: 2 }}>
        <Typography id="team-members" variant="h5" component="h2">
          {t(`${kind}.teamMembers`)}
        </Typography>
        {mayEdit && (
          <Tooltip title={t(`${kind}.refreshMembersTooltip`)}>
            <IconButton size="small" aria-label={t(`${kind}.refreshMembersTooltip`)} onClick={refresh}>
              <Refresh />
            </IconButton>
          </Tooltip>
        )}
        <Box sx={{ ml: 'auto' }}>
          <QuantityProgressBar
            loader={counted.loading && counted.count === undefined}
            value={counted.count}
            max={limitOf(user, maxMembers) ?? 0}
            entity={t('teams.entityMembers')}
          />
        </Box>
      </Box>
      <Box sx={{ mb: 2 }}>
        {adding ? (
          <Form team={team} changes={changes} onAnswer={answered} onClose={() => setAdding(false)} />
        ) : (
          <SearchRow query={{ q }} onQuery={(query) => setQ(query.q)} label={t(`${kind}.searchByEmail`)}>
            {mayEdit && (
              <AppButton className="main-btn-primary" icon={<Add />} onClick={() => setAdding(true)}>
                {t(`${kind}.addNewMember`)}
              </AppButton>
            )}
          </SearchRow>
        )}
      </Box>
      <Box component="ul" sx={{ m: 0, p: 0, listStyle: 'none' }}>
        <Person
          name={leader}
          email={team.email}
          end={<Typography color="textSecondary">{t(`${kind}.teamLeader`)}</Typography>}
        />
        {members.rows.map((member) => (
          <Person
            key={member.id}
            name={member.userDetails?.full_name ?? ''}
            email={member.email}
            {...(member.status === 'PENDING' && { mark: t('teams.pending') })}
            end={
              mayEdit && (
                <RowAction label={t('common.delete')} of={member.email} onPress={() => remove(member)}>
                  <PersonRemoveOutlined />
                </RowAction>
              )
            }
          />
        ))}
      </Box>
      {members.failed && members.isFirst && <ErrorState onRetry={() => void members.reload()} />}
      {!members.isFirst && !members.loading && members.rows.length === 0 && (
        <Typography color="textSecondary" sx={{ py: 2, borderTop: 1, borderColor: 'divider' }}>
          {t(texts.noMembers)}
        </Typography>
      )}
      <div ref={members.endRef}>
        {(members.loading || members.hasMore) && !members.failed && (
          <Loader padding="1rem" width="2.4rem" height="2.4rem" />
        )}
      </div>
      {dialog}
    </Box>
  );
};
