import Add from '@mui/icons-material/Add';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import { adminDeleteChangelog, adminGetChangelogs } from '#renderer/dashboard/data/adminActions.ts';
import type { Changelog } from '#renderer/dashboard/data/adminRecords.ts';
import { RecordRow, RecordRows } from '#renderer/dashboard/help/support/RecordRows.tsx';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { CardListBar } from './CardListBar.tsx';
import type { ChangelogDialogData } from './ChangelogDialog.tsx';

const COLUMNS = [{ field: 'title' }, { field: 'actions', width: 60 }];

const ChangelogDialog = lazyComponent(
  async () => (await import('#renderer/dashboard/admin/changelogs/ChangelogDialog.tsx')).ChangelogDialog,
);

const AdminChangelogsWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [ask, dialog] = useConfirm();
  const { table, reload } = useServerTable<Changelog>({
    first: { orderBy: 'created_at', orderDirection: 'desc', pageSize: 9 },
    load: (query) => dispatch(adminGetChangelogs(query)),
  });
  const { rows, loading, onRetry } = table;

  const open = (changelog?: Changelog) => {
    const data: ChangelogDialogData = { getChangelogs: reload, ...(changelog && { changelog }) };
    void dispatch(toggleGlobalModal({ opened: true, component: ChangelogDialog, data: { ...data } }));
  };
  const remove = ({ id }: Changelog) =>
    ask({
      title: `\u26d4\ufe0f ${t('adminDashboard.changelogs.deleteChangelogConfirm')}`,
      run: () => dispatch(adminDeleteChangelog(id)),
      after: () => void reload(),
    });

  return (
    <>
      <PageHeader
        title={t('adminDashboard.tabChangelogs')}
        actions={
          <AppButton className="main-btn-primary" icon={<Add />} onClick={() => open()}>
            {t('adminDashboard.changelogs.addChangelog')}
          </AppButton>
        }
      />
      <CardListBar
        group="changelogs"
        searchLabel={t('adminDashboard.changelogs.searchByTitleAndVersion')}
        table={table}
      />
      {loading && !rows.length ? (
        <Loader />
      ) : onRetry && !rows.length ? (
        <ErrorState onRetry={onRetry} />
      ) : (
        <RecordRows
          columns={COLUMNS}
          heads={[t('adminDashboard.changelogs.titleVersion'), t('adminDashboard.changelogs.actions')]}
        >
          {rows.map((note) => (
            <RecordRow
              key={note.id}
              title={`${note.title} / ${note.version}`}
              onOpen={() => open(note)}
              action={{ label: t('common.delete'), icon: <DeleteOutlined />, run: () => remove(note) }}
            />
          ))}
        </RecordRows>
      )}
      {!loading && !onRetry && !rows.length && (
        <EmptyState title={t('adminDashboard.changelogs.noChangelogsAvailable')} />
      )}
      {dialog}
    </>
  );
};

export default AdminChangelogsWrapper;
