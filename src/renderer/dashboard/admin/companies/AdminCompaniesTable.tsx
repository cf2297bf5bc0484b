import Add from '@mui/icons-material/Add';
import EditOutlined from '@mui/icons-material/EditOutlined';
import type { GridColDef } from '@mui/x-data-grid';
import { useMemo } from 'react';
import { adminDeleteACompany, adminGetCompanies } from '#renderer/dashboard/data/adminActions.ts';
import type { Company } from '#renderer/dashboard/data/adminRecords.ts';
import { useCompanyContents } from '#renderer/dashboard/people/company/useCompanyContents.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { AdminTable } from '../frame/AdminTable.tsx';
import { openCompanyForm } from './openCompanyForm.ts';

/** Every company on the service. */
const AdminCompaniesTable = () => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const { table, count, reload } = useServerTable<Company>({
    first: { orderBy: 'createdAt', orderDirection: 'desc' },
    load: (query) => dispatch(adminGetCompanies({ ...query, ...(userId !== undefined && { userId }) })),
  });
  const contentsOf = useCompanyContents();
  const columns = useMemo(
    (): GridColDef<Company>[] => [
      { field: 'name', headerName: t('adminDashboard.companies.companyName'), width: 220 },
      { field: 'industry', headerName: t('adminDashboard.companies.industry'), width: 150 },
      { field: 'address', headerName: t('adminDashboard.companies.address'), width: 200 },
      { field: 'phoneNumber', headerName: t('adminDashboard.companies.phoneNumber'), width: 150 },
      { field: 'email', headerName: t('adminDashboard.users.email'), width: 220 },
      { field: 'website_url', headerName: t('adminDashboard.companies.websiteUrl'), width: 200 },
      {
        field: 'status',
        headerName: t('adminDashboard.companies.status'),
        width: 130,
        valueFormatter: (status?: string) =>
          status === 'active' || status === 'inactive'
            ? t(`adminDashboard.companiesModal.${status}`)
            : (status ?? ''),
      },
      dateColumn('createdAt', t('adminDashboard.companies.createdAt')),
    ],
    [t],
  );
  return (
    <AdminTable
      title={t('adminDashboard.tabCompanies')}
      count={count?.toLocaleString(locale)}
      searchLabel={t('adminDashboard.companies.searchByCompanyName')}
      buttons={
        <AppButton
          className="main-btn-primary"
          icon={<Add />}
          onClick={() => dispatch(openCompanyForm({ updateCompanyTable: reload }))}
        >
          {t('adminDashboard.companies.createCompany')}
        </AppButton>
      }
      table={table}
      columns={columns}
      deletion={{
        question: t('adminDashboard.companies.deleteCompanyConfirm'),
        contentOf: (company) => contentsOf(company),
        nameOf: ({ name }) => name,
        run: ({ id }) => dispatch(adminDeleteACompany(id)),
        reload,
      }}
      nameField="name"
      actions={({ id, name }) => (
        <RowAction
          label={t('adminDashboard.companies.editCompany')}
          of={name}
          onPress={() => dispatch(openCompanyForm({ updateCompanyTable: reload, companyId: id }))}
        >
          <EditOutlined />
        </RowAction>
      )}
    />
  );
};

export default AdminCompaniesTable;
