import Add from '@mui/icons-material/Add';
import EditOutlined from '@mui/icons-material/EditOutlined';
import PersonOffOutlined from '@mui/icons-material/PersonOffOutlined';
import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import { adminDeleteUser } from '#renderer/dashboard/data/adminActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { AdminTable } from '../frame/AdminTable.tsx';
import { openCreateUser } from './openCreateUser.ts';
import { userColumns } from './userColumns.tsx';
import { useUsersTable } from './useUsersTable.ts';

/** All accounts that are in use. */
const Users = () => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { table, count, reload } = useUsersTable(false);
  const [ask, dialog] = useConfirm();
  const columns = useMemo(() => userColumns(t), [t]);
  return (
    <>
      <AdminTable
        title={t('adminDashboard.tabUsersManagement')}
        count={
          count === undefined
            ? undefined
            : t(`adminDashboard.users.${table.query.q ? 'searchResultsCount' : 'totalUsersCount'}`, {
                count: count.toLocaleString(locale),
              })
        }
        searchLabel={t('adminDashboard.users.searchByUserEmail')}
        buttons={
          <AppButton
            className="main-btn-primary"
            icon={<Add />}
            onClick={() => dispatch(openCreateUser({ updateUsersTable: reload }))}
          >
            {t('adminDashboard.users.createUser')}
          </AppButton>
        }
        table={table}
        columns={columns}
        nameField="email"
        actions={({ id, email }) => (
          <>
            <RowAction
              label={t('adminDashboard.users.editUser')}
              of={email}
              onPress={() => void navigate(`/admin-dashboard/users/${id}`, { replace: true })}
            >
              <EditOutlined />
            </RowAction>
            <RowAction
              label={t('common.delete')}
              of={email}
              onPress={() =>
                ask({
                  title: `⚠️ ${t('adminDashboard.users.suspendUserConfirm')}`,
                  run: () => dispatch(adminDeleteUser(id)),
                  after: () => void reload(),
                })
              }
            >
              <PersonOffOutlined />
            </RowAction>
          </>
        )}
      />
      {dialog}
    </>
  );
};

export default Users;
