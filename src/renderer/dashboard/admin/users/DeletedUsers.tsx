import DeleteForeverOutlined from '@mui/icons-material/DeleteForeverOutlined';
import RestoreOutlined from '@mui/icons-material/RestoreOutlined';
import type { GridColDef } from '@mui/x-data-grid';
import { useMemo } from 'react';
import { adminDeleteUser, adminRestoreUser } from '#renderer/dashboard/data/adminActions.ts';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { rolesOf } from '#renderer/foundation/account.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { AdminTable } from '../frame/AdminTable.tsx';
import { useUsersTable } from './useUsersTable.ts';

/** Suspended accounts: back into use, or gone for good. */
const DeletedUsers = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { table, reload } = useUsersTable(true);
  const [ask, dialog] = useConfirm();
  const after = () => void reload();
  const columns = useMemo(
    (): GridColDef<AdminAccount>[] => [
      { field: 'id', headerName: t('adminDashboard.users.userId'), width: 90 },
      { field: 'email', headerName: t('adminDashboard.users.email'), width: 260 },
      { field: 'fullName', headerName: t('adminDashboard.users.fullName'), width: 180 },
      {
        ...dateColumn('created_at', t('adminDashboard.deletedUsers.creationDate')),
        valueGetter: (_, { createdAt }) => createdAt,
      },
      {
        field: 'roles',
        headerName: t('adminDashboard.users.roles'),
        width: 180,
        valueGetter: (_, user) => rolesOf(user).join(', ') || '-',
      },
      { field: 'hotkey', headerName: t('adminDashboard.users.hotkey'), width: 140 },
    ],
    [t],
  );
  return (
    <>
      <AdminTable
        title={t('adminDashboard.tabDeletedUsers')}
        searchLabel={t('adminDashboard.users.searchByUserEmail')}
        table={table}
        columns={columns}
        nameField="email"
        actions={({ id, email }) => (
          <>
            <RowAction
              label={t('common.delete')}
              of={email}
              onPress={() =>
                ask({
                  title: `⛔️ ${t('adminDashboard.deletedUsers.permanentlyDeleteConfirm')}`,
                  content: t('profile.teamsOfDeletedAccount'),
                  run: () => dispatch(adminDeleteUser(id, true)),
                  after,
                })
              }
            >
              <DeleteForeverOutlined color="error" />
            </RowAction>
            <RowAction
              label={t('adminDashboard.deletedUsers.restore')}
              of={email}
              onPress={() =>
                ask({
                  title: `ℹ️ ${t('adminDashboard.deletedUsers.restoreUserConfirm')}`,
                  run: () => dispatch(adminRestoreUser(id)),
                  after,
                })
              }
            >
              <RestoreOutlined />
            </RowAction>
          </>
        )}
      />
      {dialog}
    </>
  );
};

export default DeletedUsers;
