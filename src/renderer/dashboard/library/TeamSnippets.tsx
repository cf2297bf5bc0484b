import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import SearchOff from '@mui/icons-material/SearchOff';
import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import { openCreateSnippet, openEditSnippet } from '#renderer/dashboard/snippet-form/snippetModals.ts';
import { useDashboard } from '#renderer/dashboard/stores.ts';
import { openTrash } from '#renderer/dashboard/trash/openTrash.ts';
import { mayChange } from '#renderer/dashboard/trash/rowRights.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { deleteResource } from '#renderer/snippets/resourceActions.ts';
import type { Snippet, SnippetScope } from '#renderer/snippets/snippetRecords.ts';
import { ConfirmDialog } from '#renderer/ui/ConfirmDialog.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { SlowLoadLine } from '#renderer/ui/SlowLoadLine.tsx';
import { EVERY_TYPE } from '#shared/snippet/snippetTypes.ts';
import { FolderPreviewResourceModal } from '../folders/FolderPreviewResourceModal.tsx';
import { getCompanyTeams, getSharedTeams, getTeams, resetTeams } from '../teams/teamActions.ts';
import type { Team } from '../teams/teamRecords.ts';
import { LibraryToolbar } from './LibraryToolbar.tsx';
import { ManageResourcesPageHeader } from './ManageResourcesPageHeader.tsx';
import { SnippetList } from './SnippetList.tsx';
import { StaleRows } from './StaleRows.tsx';
import { useHeldHeight } from './useHeldHeight.ts';
import { type LibraryQuery, useSnippetLibrary } from './useSnippetLibrary.ts';

const START: LibraryQuery = { q: '', type: EVERY_TYPE, orderBy: 'created_at', orderDirection: 'desc' };

const TITLES = {
  selfTeams: 'manageResources.myTeamsResourcesLibrary',
  isShared: 'manageResources.sharedTeamsResourcesLibrary',
  company: 'manageResources.companyResourcesLibrary',
} as const;

interface Props {
  /** Of the teams that the user leads, of those of others, or of the company's. */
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
  const { resourcesCount, resourcesCountLoader, resourcesLoading } = useDashboard(
    (state) => state.resourcesReducer,
  );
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
  const { rows, total, failed, reach, isWaiting, refresh } = useSnippetLibrary(query, whose);
  const [deleting, setDeleting] = useState<Snippet | null>(null);
  const [viewed, setViewed] = useState<Snippet | null>(null);
  const search = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const frame = useHeldHeight();

  const seen = useRef(refreshStamp);
  useEffect(() => {
    if (seen.current === refreshStamp) return;
    seen.current = refreshStamp;
    void refresh();
  }, [refreshStamp, refresh]);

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
        ...{ team: team ?? (teams.length === 1 ? teams[0]! : null), updateResourcesTable: refresh },
        ...(scope === 'company'
          ? { company: true, companyId: companyId ?? null }
          : { teams: true, [scope]: true }),
      }),
    );
  const remove = async () => {
    if (!deleting || !(await dispatch(deleteResource(deleting)))) return;
    dispatch(setSnackbarMessage(t('manageResources.resourceDeleted'), 'success'));
    void refresh();
  };

  const content = () => {
    if (failed && !rows.length) return <ErrorState onRetry={refresh} />;
    if (total === null) return <Loader />;
    if (total > 0)
      return (
        <SnippetList
          ref={list}
          isWaiting={isWaiting}
          onLeave={() => search.current?.focus()}
          label={t(TITLES[scope])}
          rows={rows}
          total={total}
          queryKey={JSON.stringify(query)}
          reach={reach}
          onOpen={open}
          onDelete={setDeleting}
          mayChange={isMine}
        />
      );
    if (resourcesCount > 0)
      return (
        <EmptyState icon={<SearchOff />} title={t('manageResources.noResourcesAvailable')}>
          {t('manageResources.noResourcesMatch')}
        </EmptyState>
      );
    return <EmptyState icon={<ArticleOutlined />} title={t('manageResources.noResourcesYet')} />;
  };

  return (
    <Box ref={frame} sx={{ display: 'flex', flexDirection: 'column', flex: '1 0 auto' }}>
      <ManageResourcesPageHeader
        pageTitle={() => t(TITLES[scope])}
        resourcesCount={resourcesCount}
        resourcesCountLoader={resourcesCountLoader}
        unknown={failed && resourcesCount === 0}
        onCreate={create}
        onTrash={() => void dispatch(openTrash({ ...whose, updateResourcesTable: refresh }))}
        onRefresh={refresh}
        company={scope === 'company'}
        teams={scope !== 'company'}
      />
      <LibraryToolbar
        query={query}
        onChange={(change) => setQuery((before) => ({ ...before, ...change }))}
        onRefresh={refresh}
        searchRef={search}
        onLeave={() => list.current?.focus({ preventScroll: true })}
      >
        <TextField
          select
          value={teamId}
          onChange={({ target }) =>
            setAddress(target.value ? { teamId: target.value } : {}, { replace: true })
          }
          slotProps={{
            select: {
              'aria-label': t('manageResources.columnTeam'),
              displayEmpty: true,
              renderValue: () => `${t('manageResources.columnTeam')}${colon}${team?.name ?? t('teams.all')}`,
            },
          }}
          sx={{ width: 180 }}
        >
          <MenuItem value="">{t('teams.all')}</MenuItem>
          {named && !teams.some(({ id }) => id === named.id) && (
            <MenuItem value={teamId}>{named.name}</MenuItem>
          )}
          {teams.map(({ id, name }) => (
            <MenuItem key={id} value={String(id)}>
              <bdi>{name}</bdi>
            </MenuItem>
          ))}
        </TextField>
      </LibraryToolbar>
      <SlowLoadLine loading={resourcesLoading && total !== null} />
      {failed && rows.length > 0 && <StaleRows onRetry={refresh} />}
      {content()}
      <ConfirmDialog
        open={deleting !== null}
        onClose={() => setDeleting(null)}
        title={t('manageResources.deleteResourceConfirm')}
        content={deleting?.name ?? ''}
        execute={remove}
      />
      <FolderPreviewResourceModal snippet={viewed} onClose={() => setViewed(null)} />
    </Box>
  );
};
