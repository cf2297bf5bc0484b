import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import type { GridColDef } from '@mui/x-data-grid';
import {
  adminDeleteUninstallFeedback,
  getAdminUninstallFeedback,
} from '#renderer/dashboard/data/adminActions.ts';
import type { UninstallFeedback } from '#renderer/dashboard/data/adminRecords.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { AdminTable } from '../frame/AdminTable.tsx';
import { englishDate } from './englishDate.ts';
import { UninstallFeedbackDialog } from './UninstallFeedbackDialog.tsx';
import { reasonsText, sourceLabel, starsText } from './uninstallFeedback.ts';

const fact = (
  field: keyof UninstallFeedback,
  headerName: string,
  width: number,
  bold = false,
): GridColDef<UninstallFeedback> => ({
  field,
  headerName,
  width,
  valueGetter: (value) => value || '-',
  ...(bold && { renderCell: ({ value }) => <strong>{value}</strong> }),
});

const COLUMNS: GridColDef<UninstallFeedback>[] = [
  fact('id', 'ID', 80, true),
  { ...fact('feedback_source', 'Source', 170, true), valueGetter: (value) => sourceLabel(value) },
  { ...fact('rating', 'Rating', 100), valueGetter: (value) => starsText(value) },
  { ...fact('reason_codes', 'Reasons', 220), valueGetter: (value) => reasonsText(value) },
  fact('feedback_text', 'Comment', 260),
  fact('email', 'Email', 200),
  fact('os_platform', 'OS', 110, true),
  fact('app_version', 'Version', 90, true),
  fact('locale', 'Lang', 80),
  {
    ...fact('created_at', 'Submitted', 210),
    valueGetter: (_, { createdAt, created_at }) => englishDate(createdAt ?? created_at),
  },
];

const NOTHING_YET = 'The uninstaller and the web site write here. They are no part of this program.';

/** What people say when they remove the program. It comes from outside: this program never writes it. */
const UninstallFeedbackTable = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { table, reload } = useServerTable<UninstallFeedback>({
    first: { orderBy: 'created_at', orderDirection: 'desc' },
    load: (query) => dispatch(getAdminUninstallFeedback(query)),
  });
  return (
    <AdminTable
      title={t('adminDashboard.tabUninstallFeedback')}
      searchLabel="Search by source, reason, comment, email"
      table={table}
      columns={COLUMNS}
      deletion={{
        question: 'Delete this feedback entry?',
        nameOf: ({ id }) => id,
        run: ({ id }) => dispatch(adminDeleteUninstallFeedback(id)),
        reload,
      }}
      nameField="id"
      more={{ empty: table.query.q ? undefined : NOTHING_YET }}
      actions={(feedback) => (
        <RowAction
          label="View full details"
          onPress={() =>
            dispatch(
              toggleGlobalModal({ opened: true, component: UninstallFeedbackDialog, data: { feedback } }),
            )
          }
        >
          <VisibilityOutlined />
        </RowAction>
      )}
    />
  );
};

export default UninstallFeedbackTable;
