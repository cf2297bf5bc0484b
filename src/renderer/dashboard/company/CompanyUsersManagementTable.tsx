import Add from '@mui/icons-material/Add';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import PersonRemoveOutlined from '@mui/icons-material/PersonRemoveOutlined';
import type { GridColDef } from '@mui/x-data-grid';
import type { ComponentType, ReactNode } from 'react';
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
import type { CompanyUser } from './companyRecords.ts';
import { deleteCompanyUser, getCompanyUsers, removeUserFromCompany } from './companyUserActions.ts';
import { openCreateCompanyUser } from './openCompanyModals.ts';

export interface CompanyTableProps {
  Head: ComponentType<{ children: ReactNode }>;
}
export const SEARCH_DELAY_MS = 600;

/** The accounts of the company. */
export const CompanyUsersManagementTable = ({ Head }: CompanyTableProps) => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const companyId = companyIdOf(user);
  const userId = user?.id;
  const { table, reload } = useServerTable<CompanyUser>({
    first: { orderBy: 'createdAt', orderDirection: 'desc' },
    load: (query) => dispatch(getCompanyUsers({ ...query, userId, companyId })),
    of: companyId,
  });
  const [ask, dialog] = useConfirm();
  const done = (text: 'userRemovedSuccess' | 'userRemovedAndDeletedSuccess') => () => {
    void reload();
    dispatch(setSnackbarMessage(t(`company.${text}`), 'success'));
  };
  const remove = ({ id, email }: CompanyUser) =>
    companyId &&
    ask({
      title: `${STOP_SIGN} ${t('company.removeUserConfirm', { email })}`,
      run: () => dispatch(removeUserFromCompany(id, { companyId })),
      after: done('userRemovedSuccess'),
    });
  const removeForGood = ({ id, email }: CompanyUser) =>
    ask({
      title: `${STOP_SIGN} ${t('company.deleteUserConfirm')}`,
      content: email,
      run: () => dispatch(deleteCompanyUser(id, true)),
      after: done('userRemovedAndDeletedSuccess'),
    });

  const columns: GridColDef<CompanyUser>[] = [
    {
      field: 'actions',
      headerName: '',
      sortable: false,
      width: 100,
      renderCell: ({ row }) =>
        Number(row.id) !== Number(userId) && (
          <>
            <RowAction label={`${t('company.removeFromCompany')}: ${row.email}`} onPress={() => remove(row)}>
              <PersonRemoveOutlined />
            </RowAction>
            {Number(row.createdFromCompanyId) === Number(companyId) && (
              <RowAction
                label={`${t('company.deleteUserAndRemove')}: ${row.email}`}
                onPress={() => removeForGood(row)}
              >
                <DeleteOutlined />
              </RowAction>
            )}
          </>
        ),
    },
    {
      field: 'email',
      headerName: t('company.columnEmail'),
      minWidth: 250,
      flex: 1,
    },
    {
      field: 'fullName',
      headerName: t('company.columnFullName'),
      minWidth: 180,
      flex: 1,
      valueFormatter: (name: string | null) => name || '-',
    },
    dateColumn('createdAt', t('company.columnCreatedDate'), locale),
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
          onClick={() => void dispatch(openCreateCompanyUser({ onDone: () => void reload() }))}
        >
          {t('company.createUser')}
        </AppButton>
      </Head>
      <PagedTable
        label={t('company.tabUsersAccount')}
        columns={columns}
        {...table}
        emptyTitle={t('manageResources.noRows')}
      />
      {dialog}
    </>
  );
};
