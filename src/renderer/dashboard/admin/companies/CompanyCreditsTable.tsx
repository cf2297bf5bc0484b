import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import { useMemo } from 'react';
import { adminGetCompanies } from '#renderer/dashboard/data/adminActions.ts';
import type { Company } from '#renderer/dashboard/data/adminRecords.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { accentColor } from '#renderer/ui/theme.ts';
import { AdminTable } from '../frame/AdminTable.tsx';

const SEARCH_DELAY_MS = 500;

const amount = (credits: number | null | undefined) =>
  (credits ?? 0).toLocaleString('en-US', { maximumFractionDigits: 2 });

/** What companies have left to spend. */
const CompanyCreditsTable = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { table } = useServerTable<Company, { companyId: string }>({
    first: { orderBy: '', orderDirection: 'desc', companyId: '' },
    clearedSort: 'goes back',
    load: ({ orderDirection, ...query }) =>
      dispatch(
        adminGetCompanies({
          ...query,
          ...(query.orderBy && { orderDirection }),
          includeCredits: true,
        }),
      ),
  });
  const { query, onQuery } = table;
  const columns = useMemo((): GridColDef<Company>[] => {
    const credits = {
      width: 130,
      sortable: false,
      renderCell: ({ value }: { value?: number }) => (
        <Box component="b" sx={{ color: accentColor }}>
          {amount(value)}
        </Box>
      ),
    };
    return [
      { field: 'id', headerName: t('adminDashboard.companyCredits.id'), width: 90 },
      { field: 'name', headerName: t('adminDashboard.companyCredits.companyName'), width: 220 },
      { field: 'email', headerName: t('adminDashboard.companyCredits.email'), minWidth: 200, flex: 1 },
      { field: 'aiCredits', headerName: t('adminDashboard.companyCredits.aiCredits'), ...credits },
      { field: 'aiSpeechCredits', headerName: t('adminDashboard.companyCredits.speechCredits'), ...credits },
      dateColumn('createdAt', t('adminDashboard.companyCredits.created')),
      dateColumn('updatedAt', t('adminDashboard.companyCredits.lastUpdated')),
    ];
  }, [t]);
  return (
    <AdminTable
      title={t('adminDashboard.tabCompanyCredits')}
      filters={
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5, mb: 2 }}>
          <SearchField
            value={query.q}
            onSearch={(q) => onQuery({ q })}
            label={t('adminDashboard.companyCredits.searchCompanyName')}
            delayMs={SEARCH_DELAY_MS}
          />
          <SearchField
            value={query.companyId}
            onSearch={(companyId) => onQuery({ companyId })}
            label={t('adminDashboard.companyCredits.companyId')}
            delayMs={SEARCH_DELAY_MS}
          />
        </Box>
      }
      table={table}
      more={{ pageSizes: [10, 25, 50, 100] }}
      columns={columns}
      nameField="name"
    />
  );
};

export default CompanyCreditsTable;
