import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import {
  getCompanyTeams,
  getSharedTeams,
  getTeams,
  resetTeams,
} from '#renderer/dashboard/data/teamActions.ts';
import type { Team } from '#renderer/dashboard/data/teamRecords.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import type { Snippet, SnippetScope } from '#renderer/snippets/snippetRecords.ts';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { useChange } from '#renderer/ui/useChange.ts';
import { EVERY_TYPE } from '#shared/snippet/snippetTypes.ts';
import { FolderPreviewResourceModal } from '../folders/FolderPreviewResourceModal.tsx';
import { openCreateSnippet, openEditSnippet } from '../snippet-form/snippetModals.ts';
import { openTrash } from '../trash/openTrash.ts';
import { mayChange } from '../trash/rowRights.ts';
import { LibraryView } from './LibraryView.tsx';
import { type LibraryQuery, useSnippetLibrary } from './useSnippetLibrary.ts';

const START: LibraryQuery = { q: '', type: EVERY_TYPE, orderBy: 'created_at', orderDirection: 'desc' };

const TITLES = {
  selfTeams: 'manageResources.myTeamsResourcesLibrary',
  isShared: 'manageResources.sharedTeamsResourcesLibrary',
  company: 'manageResources.companyResourcesLibrary',
} as const;

interface Props {
  /** Whose snippets: those of the teams that the user leads, of others' teams, or of the company's. */
  scope: keyof typeof TITLES;
}

const useTeams = (scope: Props['scope']): Team[] => {
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const refreshTeams = useDashboard((state) => state.teamsReducer.refreshTeams);
  const userId = user?.id;
  const companyId = companyIdOf(user);
  const [teams, setTeams] = useState<Team[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another stamp means that teams have come or gone
  useEffect(() => {
    let isCurrent = true;
    const whose = { userId, ...(scope === 'company' && { companyId }) };
    const type = scope === 'company' ? 'COMPANY' : 'TEAM';
    const page = { page: 0, pageSize: -1, infiniteScroll: true } as const;
    const query = { ...whose, ...page, type, orderBy: 'created_at', orderDirection: 'desc' } as const;
    const read = { selfTeams: getTeams, isShared: getSharedTeams, company: getCompanyTeams }[scope];
    dispatch(resetTeams());
    void dispatch(read(query)).then((reply) => {
      if (isCurrent && reply) setTeams(reply.data.data);
    });
    return () => {
      isCurrent = false;
    };
  }, [dispatch, scope, userId, companyId, refreshTeams]);
  return teams;
};

/** The snippets that are shared, with the team of each. */
export const TeamSnippets = ({ scope }: Props) => {
  const { t, colon } = useLocale();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const companyId = companyIdOf(user);
  const refreshStamp = useDashboard((state) => state.teamsReducer.refreshSharedResources);
  const whose = useMemo<SnippetScope>(
    () => (scope === 'company' ? { ...(companyId && { companyId }) } : { [scope]: true }),
    [scope, companyId],
  );
  const [address, setAddress] = useSearchParams();
  const teamId = address.get('teamId') ?? '';
  const teams = useTeams(scope);
  const [asked, setQuery] = useState(START);
  const query = { ...asked, ...(teamId && { teamId }) };
  const library = useSnippetLibrary(query, whose);
  const { refresh } = library;
  const [viewed, setViewed] = useState<Snippet | null>(null);
  const search = useRef<HTMLInputElement>(null);

  useChange(refreshStamp, refresh);

  const isMine = useCallback((snippet: Snippet) => mayChange(snippet, user, whose), [user, whose]);
  const open = useCallback(
    (snippet: Snippet) => {
      if (!isMine(snippet)) return setViewed(snippet);
      void dispatch(openEditSnippet({ resourceId: snippet.id, updateResourcesTable: refresh }));
    },
    [dispatch, refresh, isMine],
  );
  // The address names the team until the teams are there.
  const named = teamId ? { id: Number(teamId), name: address.get('teamName') ?? teamId } : null;
  const team = teams.find(({ id }) => String(id) === teamId) ?? named;
  const create = () =>
    void dispatch(
      openCreateSnippet({
        team: team ?? (teams.length === 1 ? teams[0]! : null),
        updateResourcesTable: refresh,
        ...(scope === 'company'
          ? { company: true, companyId: companyId ?? null }
          : { teams: true, [scope]: true }),
      }),
    );
  const teamChoice = (
    <TextField
      select
      value={teamId}
      onChange={({ target }) => setAddress(target.value ? { teamId: target.value } : {}, { replace: true })}
      slotProps={{
        select: {
          'aria-label': t('manageResources.columnTeam'),
          displayEmpty: true,
          renderValue: () => t('manageResources.columnTeam') + colon + (team?.name ?? t('teams.all')),
        },
      }}
      sx={{ width: 180 }}
    >
      <MenuItem value="">{t('teams.all')}</MenuItem>
      {named && !teams.some(({ id }) => id === named.id) && <MenuItem value={teamId}>{named.name}</MenuItem>}
      {teams.map(({ id, name }) => (
        <MenuItem key={id} value={String(id)}>
          <bdi>{name}</bdi>
        </MenuItem>
      ))}
    </TextField>
  );

  return (
    <>
      <LibraryView
        title={t(TITLES[scope])}
        library={library}
        query={query}
        onQuery={(change) => setQuery((before) => ({ ...before, ...change }))}
        searchRef={search}
        head={{
          onCreate: create,
          onTrash: () => void dispatch(openTrash({ ...whose, updateResourcesTable: refresh })),
          company: scope === 'company',
          teams: scope !== 'company',
        }}
        tools={{ children: teamChoice }}
        none={<EmptyState icon={<ArticleOutlined />} title={t('manageResources.noResourcesYet')} />}
        onOpen={open}
        mayChange={isMine}
      />
      <FolderPreviewResourceModal snippet={viewed} onClose={() => setViewed(null)} />
    </>
  );
};
