import Box from '@mui/material/Box';
import type { ReactNode } from 'react';
import type { Team } from '#renderer/dashboard/data/teamRecords.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { localDateTime } from '#renderer/ui/formatDateTime.ts';
import { leaveOut, useFittingColumns } from '#renderer/ui/table/fittingColumns.ts';

const CREATED = { field: 'created', width: 210 };
const ACTIONS = { field: 'actions', width: 120 };
const COLUMNS = [{ field: 'name' }, { field: 'leader' }, CREATED, ACTIONS];

interface Props {
  label: string;
  /** The group of texts that the rows speak. */
  group: 'teams' | 'company';
  teams: readonly Team[];
  /** Called for a click beside the buttons. */
  onOpen(team: Team): void;
  actions(team: Team): ReactNode;
}

/** Teams in a calm table. The keyboard opens them by their buttons. */
export const TeamRows = ({ label, group, teams, onOpen, actions }: Props) => {
  const { t, locale } = useLocale();
  const { roomRef, without } = useFittingColumns(COLUMNS);
  const leaderTip = (email: string) =>
    t(group === 'teams' ? 'teams.leaderEmailTooltip' : 'company.teamLeaderEmailIs', { email });
  return (
    <Box
      ref={roomRef}
      sx={{
        ...leaveOut(COLUMNS, without, 'tr'),
        border: 1,
        borderColor: 'divider',
        borderRadius: '12px',
        overflow: 'hidden',
        '& table': { width: '100%', tableLayout: 'fixed', borderCollapse: 'collapse' },
        '& th, & td': { height: 48, px: 2, textAlign: 'start' },
        '& td': { whiteSpace: 'nowrap' },
        // A name from right to left is cut at its own end.
        '& td > bdi': {
          display: 'block',
          width: 'fit-content',
          maxWidth: '100%',
          overflow: 'hidden',
          textOverflow: 'ellipsis',
        },
        '& th': { height: 44, typography: 'caption', color: 'text.secondary' },
        '& tbody tr': { borderTop: 1, borderColor: 'divider', cursor: 'pointer' },
        '& tbody tr:hover': { bgcolor: 'action.hover' },
        '& .quiet': { color: 'text.secondary' },
        '& .actions': { textAlign: 'end', whiteSpace: 'nowrap' },
      }}
    >
      <table aria-label={label}>
        <thead>
          <tr>
            <th style={{ width: '34%' }}>{t(`${group}.teamName`)}</th>
            <th>{t(`${group}.leader`)}</th>
            <th style={{ width: CREATED.width }}>{t(`${group}.createdAt`)}</th>
            <th className="actions" style={{ width: ACTIONS.width }}>
              {t(`${group}.actions`)}
            </th>
          </tr>
        </thead>
        <tbody>
          {teams.map((team) => (
            <tr key={team.id} onClick={() => onOpen(team)}>
              <td title={team.name}>
                <bdi>
                  <strong>{team.name}</strong>
                </bdi>
              </td>
              <td className="quiet" title={leaderTip(team.email)}>
                <bdi>{team.email}</bdi>
              </td>
              <td className="quiet">
                <bdi>{localDateTime(team.createdAt, locale)}</bdi>
              </td>
              <td className="actions">{actions(team)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </Box>
  );
};
