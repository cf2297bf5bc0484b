import Add from '@mui/icons-material/Add';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import type { GridColDef } from '@mui/x-data-grid';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { STOP_SIGN, useConfirm } from '#renderer/ui/useConfirm.tsx';
import { type CompanyTableProps, SEARCH_DELAY_MS } from './CompanyUsersManagementTable.tsx';
import type { Invitation } from './companyRecords.ts';
import { deleteInvitation, getCompanyInvitations } from './companyUserActions.ts';
import { openCreateInvitation } from './openCompanyModals.ts';

/** Declined ones stand in none. */
const FILTERS = [
  ['PENDING', 'company.filterPending'],
  ['ACCEPTED', 'company.filterAccepted'],
  ['EXPIRED', 'company.filterExpired'],
  ['EXPIRED,ACCEPTED,PENDING', 'company.filterAll'],
] as const;
const STATES = new Map<string, (typeof FILTERS)[number][1]>(FILTERS);

/** Whom the company has invited. */
export const CompanyInvitationsManagementTable = ({ Head }: CompanyTableProps) => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const companyId = useShared((state) => companyIdOf(state.usersReducer.user));
  const { table, reload } = useServerTable<Invitation, { status: string }>({
    first: { orderBy: 'createdAt', orderDirection: 'desc', status: FILTERS[0][0] },
    load: (query) => dispatch(getCompanyInvitations({ ...query, companyId, type: 'COMPANY' })),
    of: companyId,
  });
  const [ask, dialog] = useConfirm();
  const remove = ({ id, email }: Invitation) =>
    ask({
      title: `${STOP_SIGN} ${t('company.deleteInvitationConfirm')}`,
      content: email,
      run: () => dispatch(deleteInvitation(id)),
      after: () => {
        void reload();
        dispatch(setSnackbarMessage(t('company.invitationDeletedSuccess'), 'success'));
      },
    });

  const columns: GridColDef<Invitation>[] = [
    {
      field: 'actions',
      headerName: '',
      sortable: false,
      width: 64,
      renderCell: ({ row }) => (
        <RowAction label={`${t('company.deleteInvitation')}: ${row.email}`} onPress={() => remove(row)}>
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
      <Head>
        <SearchField
          value={table.query.q}
          onSearch={(q) => table.onQuery({ q })}
          label={t('company.searchByEmailShort')}
          delayMs={SEARCH_DELAY_MS}
          sx={{ flex: '1 1 220px' }}
        />
        <AppButton
          className="main-btn-primary"
          icon={<Add />}
          onClick={() => void dispatch(openCreateInvitation({ onDone: () => void reload() }))}
        >
          {t('company.createInvitation')}
        </AppButton>
      </Head>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, mb: 1 }}>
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
      <PagedTable
        label={t('company.tabInvitations')}
        columns={columns}
        {...table}
        onQuery={table.onQuery}
        emptyTitle={t('manageResources.noRows')}
      />
      {dialog}
    </>
  );
};
