import { useMemo } from 'react';
import { getAdminAIUsage } from '#renderer/dashboard/data/adminActions.ts';
import type { AIUsageRecord } from '#renderer/dashboard/data/adminRecords.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { AdminTable } from '../frame/AdminTable.tsx';
import { AIUsageFilterBar } from './AIUsageFilterBar.tsx';
import { aiUsageColumns } from './aiUsageColumns.tsx';
import { type AIUsageFilters, aiUsageQuery, FIRST_FILTERS } from './aiUsageQuery.ts';

const PAGE_SIZES = [10, 25, 50, 100];

/** Every run of an AI feature, and what it cost whom. */
const AIUsageTable = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { table } = useServerTable<AIUsageRecord, AIUsageFilters>({
    first: { orderBy: 'created_at', orderDirection: 'desc', ...FIRST_FILTERS },
    clearedSort: 'goes back',
    load: (query) => dispatch(getAdminAIUsage(aiUsageQuery(query, Date.now()))),
  });
  const columns = useMemo(() => aiUsageColumns(t), [t]);
  return (
    <AdminTable
      title={t('adminDashboard.tabAIUsage')}
      table={table}
      columns={columns}
      nameField="user_email"
      more={{ pageSizes: PAGE_SIZES }}
      filters={
        <AIUsageFilterBar
          filters={table.query as typeof table.query & AIUsageFilters}
          onFilter={table.onQuery}
        />
      }
    />
  );
};

export default AIUsageTable;
