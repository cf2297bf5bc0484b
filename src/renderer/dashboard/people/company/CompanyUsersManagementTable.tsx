import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import PersonRemoveOutlined from '@mui/icons-material/PersonRemoveOutlined';
import type { GridColDef } from '@mui/x-data-grid';
import type { CompanyUser } from '#renderer/dashboard/data/companyRecords.ts';
import {
  deleteCompanyUser,
  getCompanyUsers,
  removeUserFromCompany,
} from '#renderer/dashboard/data/companyUserActions.ts';
import { useTeamNews } from '#renderer/dashboard/data/useTeamNews.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { STOP_SIGN, useConfirm } from '#renderer/ui/useConfirm.tsx';
import { openCreateCompanyUser } from './openCompanyModals.ts';
import { PeopleTable } from './PeopleTable.tsx';

/** The accounts of the company. */
export const CompanyUsersManagementTable = () => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const companyId = companyIdOf(user);
  const userId = user?.id;
  const { table, reload, refresh } = useServerTable<CompanyUser>({
    first: { orderBy: 'createdAt', orderDirection: 'desc' },
    load: (query) => dispatch(getCompanyUsers({ ...query, userId, companyId })),
    of: companyId,
  });
  useTeamNews(refresh);
  const [ask, dialog] = useConfirm();
  const done = (text: 'userRemovedSuccess' | 'userRemovedAndDeletedSuccess') => ({
    reload,
    after: () => void dispatch(setSnackbarMessage(t(`company.${text}`), 'success')),
  });
  const remove = ({ id, email }: CompanyUser) =>
    companyId &&
    ask({
      title: `${STOP_SIGN} ${t('company.removeUserConfirm', { email })}`,
      run: () => dispatch(removeUserFromCompany(id, { companyId })),
      ...done('userRemovedSuccess'),
    });
  const removeForGood = ({ id, email }: CompanyUser) =>
    ask({
      title: `${STOP_SIGN} ${t('company.deleteUserConfirm')}`,
      content: `${email}\n${t('profile.teamsOfDeletedAccount')}`,
      run: () => dispatch(deleteCompanyUser(id, true)),
      ...done('userRemovedAndDeletedSuccess'),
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
            <RowAction label={t('company.removeFromCompany')} of={row.email} onPress={() => remove(row)}>
              <PersonRemoveOutlined />
            </RowAction>
            {Number(row.createdFromCompanyId) === Number(companyId) && (
              <RowAction
                label={t('company.deleteUserAndRemove')}
                of={row.email}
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
      renderCell: ({ row }) => <bdi>{row.fullName || '-'}</bdi>,
    },
    dateColumn('createdAt', t('company.columnCreatedDate'), locale),
  ];

  return (
    <>
      <PeopleTable
        table={table}
        columns={columns}
        add={t('company.createUser')}
        onAdd={() => void dispatch(openCreateCompanyUser({ onDone: () => void reload() }))}
      />
      {dialog}
    </>
  );
};
