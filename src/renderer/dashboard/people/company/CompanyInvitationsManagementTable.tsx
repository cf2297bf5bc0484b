import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import type { GridColDef } from '@mui/x-data-grid';
import type { Invitation } from '#renderer/dashboard/data/companyRecords.ts';
import { deleteInvitation, getCompanyInvitations } from '#renderer/dashboard/data/companyUserActions.ts';
import { useTeamNews } from '#renderer/dashboard/data/useTeamNews.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { STOP_SIGN, useConfirm } from '#renderer/ui/useConfirm.tsx';
import { openCreateInvitation } from './openCompanyModals.ts';
import { PeopleTable } from './PeopleTable.tsx';

/** The statuses to filter by. Declined invitations stand in none. */
const FILTERS = [
  ['PENDING', 'company.filterPending'],
  ['ACCEPTED', 'company.filterAccepted'],
  ['EXPIRED', 'company.filterExpired'],
  ['EXPIRED,ACCEPTED,PENDING', 'company.filterAll'],
] as const;
const STATES = new Map<string, (typeof FILTERS)[number][1]>(FILTERS);

/** Whom the company has invited. */
export const CompanyInvitationsManagementTable = () => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const companyId = useShared((state) => companyIdOf(state.usersReducer.user));
  const { table, reload, refresh } = useServerTable<Invitation, { status: string }>({
    first: { orderBy: 'createdAt', orderDirection: 'desc', status: FILTERS[0][0] },
    load: (query) => dispatch(getCompanyInvitations({ ...query, companyId, type: 'COMPANY' })),
    of: companyId,
  });
  useTeamNews(refresh);
  const [ask, dialog] = useConfirm();
  const remove = ({ id, email }: Invitation) =>
    ask({
      title: `${STOP_SIGN} ${t('company.deleteInvitationConfirm')}`,
      content: email,
      run: () => dispatch(deleteInvitation(id)),
      reload,
      after: () => void dispatch(setSnackbarMessage(t('company.invitationDeletedSuccess'), 'success')),
    });

  const columns: GridColDef<Invitation>[] = [
    {
      field: 'actions',
      headerName: '',
      sortable: false,
      width: 64,
      renderCell: ({ row }) => (
        <RowAction label={t('company.deleteInvitation')} of={row.email} onPress={() => remove(row)}>
          <DeleteOutlined />
        </RowAction>
      ),
    },
    {
      field: 'email',
      headerName: t('company.columnEmail'),
      minWidth: 250,
      flex: 2,
      renderCell: ({ row }) => (
        <strong style={{ overflow: 'hidden', textOverflow: 'ellipsis' }}>{row.email}</strong>
      ),
    },
    {
      field: 'status',
      headerName: t('company.columnStatus'),
      minWidth: 120,
      flex: 1,
      valueFormatter: (status: string) => {
        const text = STATES.get(status);
        return text ? t(text) : status;
      },
    },
    dateColumn('createdAt', t('company.columnCreationDate'), locale),
  ];

  return (
    <>
      <PeopleTable
        table={table}
        columns={columns}
        add={t('company.createInvitation')}
        onAdd={() => void dispatch(openCreateInvitation({ onDone: () => void reload() }))}
      >
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, mb: 2 }}>
          {FILTERS.map(([status, text]) => {
            const isChosen = table.query.status === status;
            return (
              <Chip
                key={status}
                label={t(text)}
                aria-pressed={isChosen}
                variant={isChosen ? 'filled' : 'outlined'}
                onClick={() => table.onQuery({ status })}
              />
            );
          })}
        </Box>
      </PeopleTable>
      {dialog}
    </>
  );
};
