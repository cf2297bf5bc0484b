import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import { useMemo, useState } from 'react';
import { type AIErrorQuery, adminDeleteAIError } from '#renderer/dashboard/data/adminActions.ts';
import type { AIError } from '#renderer/dashboard/data/adminRecords.ts';
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import type { Id } from '#shared/records.ts';
import { ErrorRecord } from './ErrorRecord.tsx';

const SEARCH_DELAY_MS = 500;
const PAGE_SIZES = [10, 25, 50, 100];

interface Filters {
  code: string;
  userId: string;
  email: string;
}

interface Props {
  label: string;
  /** The label of the box that searches the messages. */
  searchLabel: string;
  /** The user whose errors these are, where it is one user's. */
  of?: Id;
  load(query: AIErrorQuery): Promise<Reply<Wrapped<AIError[]>> | undefined>;
}

/** Failed runs with a search for each column, and one of them in full below. */
export const AIErrorList = ({ label, searchLabel, of, load }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [ask, dialog] = useConfirm();
  const [shown, setShown] = useState<AIError | null>(null);
  const { table, reload } = useServerTable<AIError, Filters>({
    first: { orderBy: 'created_at', orderDirection: 'desc', code: '', userId: '', email: '' },
    clearedSort: 'goes back',
    of,
    load: ({ orderBy, orderDirection, ...query }) =>
      load({ ...query, sortBy: orderBy, sortOrder: orderDirection }),
  });
  const { query, onQuery } = table;
  const { code, userId, email } = query as typeof query & Filters;
  const filter = (change: Partial<Filters & { q: string }>) => onQuery(change);

  const columns = useMemo(
    (): GridColDef<AIError>[] => [
      { field: 'id', headerName: t('adminDashboard.aiErrors.id'), width: 80 },
      { field: 'user_id', headerName: t('adminDashboard.aiErrors.userId'), width: 90 },
      { field: 'email', headerName: t('adminDashboard.aiErrors.email'), width: 230 },
      { field: 'message', headerName: t('adminDashboard.aiErrors.message'), flex: 1, minWidth: 240 },
      { field: 'code', headerName: t('adminDashboard.aiErrors.code'), width: 170 },
      {
        ...dateColumn('created_at', t('adminDashboard.aiErrors.created')),
        valueGetter: (_, { createdAt, created_at }) => createdAt ?? created_at,
      },
    ],
    [t],
  );

  const actions: GridColDef<AIError> = {
    field: 'actions',
    headerName: '',
    width: 84,
    sortable: false,
    renderCell: ({ row }) => (
      <>
        <RowAction label={t('adminDashboard.aiErrors.viewDetails')} of={row.id} onPress={() => setShown(row)}>
          <VisibilityOutlined />
        </RowAction>
        <RowAction
          label={t('common.delete')}
          of={row.id}
          onPress={() =>
            ask({
              title: `⚠️ ${t('adminDashboard.aiErrors.deleteAIErrorConfirm')}`,
              run: async () => {
                await dispatch(adminDeleteAIError(row.id));
                return true;
              },
              after: () => void reload(),
            })
          }
        >
          <DeleteOutlined />
        </RowAction>
      </>
    ),
  };

  const box = (text: string, value: string, field: keyof Filters | 'q', grow: number) => (
    <SearchField
      value={value}
      onSearch={(next) => filter({ [field]: next })}
      label={text}
      delayMs={SEARCH_DELAY_MS}
      sx={{ flex: `${grow} 1 130px` }}
    />
  );
  return (
    <>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, mb: 1.5 }}>
        {box(searchLabel, query.q, 'q', 2)}
        {box(t('adminDashboard.aiErrors.code'), code, 'code', 1)}
        {box(t('adminDashboard.aiErrors.userId'), userId, 'userId', 1)}
        {box(t('adminDashboard.aiErrors.email'), email, 'email', 1)}
      </Box>
      <PagedTable
        {...table}
        label={label}
        columns={[actions, ...columns]}
        pageSizes={PAGE_SIZES}
        stays={['actions', 'id']}
      />
      {shown && <ErrorRecord record={shown} onClose={() => setShown(null)} />}
      {dialog}
    </>
  );
};
