import type { GridColDef } from '@mui/x-data-grid';
import { adminDeleteChurnReason, getAdminChurnReasons } from '#renderer/dashboard/data/adminActions.ts';
import type { ChurnReason } from '#renderer/dashboard/data/adminRecords.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { AdminTable } from '../frame/AdminTable.tsx';
import { churnExpansionsOf } from '../users/userFigures.ts';
import { englishDate } from './englishDate.ts';
import { labelOf } from './labelOf.ts';

const REASONS = new Map([
  ['too_complicated', 'Too complicated'],
  ['app_not_working', 'App not working'],
  ['functionality_issue', "Functionality didn't work"],
  ['paste_broken', "Functionality didn't work"],
  ['permissions_concern', 'Permissions concern'],
  ['found_alternative', 'Found alternative'],
  ['not_what_expected', 'Not what expected'],
  ['personal', 'Personal reason'],
  ['other', 'Other'],
]);

const RealExpansions = ({ row }: { row: ChurnReason }) => {
  const known = churnExpansionsOf(row);
  if (known.kind === 'none') return '-';
  const { total } = known;
  if (known.kind === 'total')
    return (
      <strong title="All expansions, tutorial demo included — not separated for this row">
        {total} total
      </strong>
    );
  const { realMax, demo } = known;
  const title =
    `At most ${realMax} real expansions: ${total} total minus ${demo} recorded demos. Older demos may be ` +
    'unrecorded, even after an app update. This does not confirm real use.';
  return <strong title={title}>≤ {realMax}</strong>;
};

const DemoExpansions = ({ row }: { row: ChurnReason }) => {
  const known = churnExpansionsOf(row);
  if (known.kind === 'upper-bound') return <strong>{known.demo}</strong>;
  return known.kind === 'total' ? '?' : '-';
};

const orDash = (value: unknown) => (value === null || value === undefined || value === '' ? '-' : value);
const fact = (field: keyof ChurnReason, headerName: string, width: number): GridColDef<ChurnReason> => ({
  field,
  headerName,
  width,
  valueGetter: orDash,
});

const COLUMNS: GridColDef<ChurnReason>[] = [
  { field: 'id', headerName: 'ID', width: 80, renderCell: ({ value }) => <strong>{value}</strong> },
  {
    field: 'reason_code',
    headerName: 'Reason',
    width: 210,
    renderCell: ({ value }) => <strong>{labelOf(REASONS, value)}</strong>,
  },
  fact('reason_text', 'Details', 240),
  fact('os_platform', 'OS', 120),
  fact('app_version', 'App Version', 110),
  fact('days_alive', 'Days', 80),
  {
    field: 'had_expanded',
    headerName: 'Real (max.)',
    width: 110,
    sortable: false,
    renderCell: RealExpansions,
  },
  {
    field: 'demo_expansions',
    headerName: 'Demo (recorded)',
    width: 140,
    sortable: false,
    renderCell: DemoExpansions,
  },
  fact('snippets', 'Snippets', 90),
  {
    field: 'created_at',
    headerName: 'Deleted At',
    width: 210,
    valueGetter: (_, { createdAt, created_at }) => englishDate(createdAt ?? created_at),
  },
];

/** Why people deleted their accounts, and how far they had come. */
const ChurnReasonsTable = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { table, reload } = useServerTable<ChurnReason>({
    first: { orderBy: 'created_at', orderDirection: 'desc' },
    load: (query) => dispatch(getAdminChurnReasons(query)),
  });
  return (
    <AdminTable
      title={t('adminDashboard.tabChurnReasons')}
      searchLabel="Search by reason code"
      table={table}
      columns={COLUMNS}
      deletion={{
        question: 'Delete this churn reason?',
        nameOf: ({ id }) => id,
        run: ({ id }) => dispatch(adminDeleteChurnReason(id)),
        reload,
      }}
      nameField="id"
    />
  );
};

export default ChurnReasonsTable;
