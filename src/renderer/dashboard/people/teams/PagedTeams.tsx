import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import Box from '@mui/material/Box';
import type { ReactNode } from 'react';
import type { Team } from '#renderer/dashboard/data/teamRecords.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import type { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { TeamPager } from './TeamPager.tsx';
import { TeamRows } from './TeamRows.tsx';
import { TeamSearch } from './TeamSearch.tsx';

interface Props {
  table: ReturnType<typeof useServerTable<Team>>['table'];
  /** How many teams there are without a search; undefined while it is not known. */
  count: number | undefined;
  label: string;
  searchLabel: string;
  sortLabel: string;
  onOpen(team: Team): void;
  actions(team: Team): ReactNode;
  /** Stands in place of the list of somebody who has no team at all. */
  none: ReactNode;
}

/** A user's teams, ten at a time. */
export const PagedTeams = ({ table, count, label, searchLabel, sortLabel, onOpen, actions, none }: Props) => {
  const t = useTranslate();
  const { rows, query, onQuery, total, loading, onRetry } = table;
  const hasRows = rows.length > 0;
  const content = () => {
    if (hasRows)
      return <TeamRows label={label} group="teams" teams={rows} onOpen={onOpen} actions={actions} />;
    if (onRetry) return <ErrorState onRetry={onRetry} />;
    if (loading || count === undefined) return <Loader />;
    return count > 0 ? <EmptyState icon={<GroupsOutlined />} title={t('teams.noTeamsAvailable')} /> : none;
  };
  return (
    <Box sx={{ display: 'grid', gap: 2 }}>
      {(count !== 0 || hasRows) && (
        <TeamSearch group="teams" label={searchLabel} sortLabel={sortLabel} query={query} onQuery={onQuery}>
          {hasRows && <TeamPager query={query} total={total} onQuery={onQuery} />}
        </TeamSearch>
      )}
      {content()}
    </Box>
  );
};
