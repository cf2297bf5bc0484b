/** The folders, and in their place the forms and the trash. */
import Add from '@mui/icons-material/Add';
import ArrowBack from '@mui/icons-material/ArrowBack';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined';
import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import { useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { deleteResourceFolder, exportResourceFolders } from '#renderer/snippets/resourceFolderActions.ts';
import type { ResourceFolder } from '#renderer/snippets/snippetRecords.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { LimitBar } from '#renderer/ui/QuantityProgressBar.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { SearchRow } from '#renderer/ui/table/SearchRow.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { AddResourceFolder } from './AddResourceFolder.tsx';
import { EditResourceFolder } from './EditResourceFolder.tsx';
import { useLimit } from './folderLimits.ts';
import { ResourceFolderTrash } from './ResourceFolderTrash.tsx';
import { useFolderTable, useRefreshLibrary } from './useFolderTable.ts';

type Mode = 'list' | 'add' | 'trash' | ResourceFolder;

export const FoldersManagementTable = () => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const fullName = useShared((state) => state.usersReducer.user?.fullName);
  const refreshLibrary = useRefreshLibrary();
  const max = useLimit('maxResourceFolders');
  const [mode, setMode] = useState<Mode>('list');
  const { table, count, countLoading, reload } = useFolderTable(false);
  const [ask, dialog] = useConfirm();

  const back = () => setMode('list');
  const changed = () => {
    reload();
    refreshLibrary();
    back();
  };

  const remove = ({ id }: ResourceFolder) =>
    ask({
      title: `\u26d4\ufe0f ${t('manageResources.folderDeleteConfirm')}`,
      run: () => dispatch(deleteResourceFolder(id)),
      after: () => {
        reload();
        refreshLibrary();
        dispatch(setSnackbarMessage(t('manageResources.folderDeletedSuccess'), 'success'));
      },
    });

  const exportAll = async () => {
    const reply = await dispatch(exportResourceFolders());
    const today = new Date().toLocaleDateString(locale);
    if (reply) appUtils.downloadCsv(reply.data, `${fullName} Resource Folders Export - ${today}`);
  };

  const trashButton = (
    <AppButton className="main-btn-secondary" icon={<DeleteOutlined />} onClick={() => setMode('trash')}>
      {t('manageResources.trash')}
    </AppButton>
  );

  if (mode === 'trash') return <ResourceFolderTrash onBack={back} onRestored={reload} />;
  if (typeof mode === 'object') {
    const folder = table.rows.find(({ id }) => id === mode.id) ?? mode;
    return (
      <Box className="FoldersManagementTableWrapper" sx={{ display: 'grid', gap: 3 }}>
        <Box sx={{ display: 'flex', gap: 1.5 }}>
          <AppButton className="main-btn-secondary" icon={<ArrowBack />} onClick={back}>
            {t('manageResources.backToFolders')}
          </AppButton>
          {trashButton}
        </Box>
        <EditResourceFolder key={mode.id} folder={folder} onSaved={changed} />
      </Box>
    );
  }

  const columns: GridColDef<ResourceFolder>[] = [
    {
      field: 'name',
      headerName: t('manageResources.name'),
      flex: 2,
      renderCell: ({ row }) => (
        <Box dir="auto" title={row.name} sx={{ overflow: 'hidden', textOverflow: 'ellipsis' }}>
          {row.name}
        </Box>
      ),
    },
    dateColumn('createdAt', t('manageResources.creationDate'), locale),
    {
      field: 'actions',
      headerName: t('manageResources.actions'),
      sortable: false,
      width: 110,
      renderCell: ({ row }) => (
        <>
          <RowAction label={t('common.edit')} of={row.name} onPress={() => setMode(row)}>
            <EditOutlined />
          </RowAction>
          <RowAction label={t('common.delete')} of={row.name} onPress={() => remove(row)}>
            <DeleteOutlined />
          </RowAction>
        </>
      ),
    },
  ];

  return (
    <Box className="FoldersManagementTableWrapper" sx={{ display: 'grid', gap: 2 }}>
      {mode === 'add' ? (
        <AddResourceFolder onSaved={changed} onCancel={back} />
      ) : (
        <>
          <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 3 }}>
            <AppButton
              className="main-btn-primary"
              icon={<Add />}
              // Whoever has just added one may have the next.
              autoFocus
              busy={table.loading}
              onClick={() => setMode('add')}
            >
              {t('manageResources.addNewFolder')}
            </AppButton>
            <LimitBar
              className="ResourceFoldersProgressBarWrapper"
              loading={countLoading}
              value={count}
              max={max}
            >
              {t('manageResources.outOfFolders', { current: count, max })}
            </LimitBar>
          </Box>
          <SearchRow {...table} label={t('manageResources.searchByFolderName')}>
            <AppButton
              className="main-btn-secondary"
              icon={<FileDownloadOutlined />}
              onClick={() => void exportAll()}
            >
              {t('manageResources.exportResourceFolders')}
            </AppButton>
            {trashButton}
          </SearchRow>
        </>
      )}
      <PagedTable
        label={t('manageResources.folders')}
        columns={columns}
        {...table}
        emptyTitle={t('manageResources.noFolders')}
        onOpen={(folder: ResourceFolder) => setMode(folder)}
      />
      {dialog}
    </Box>
  );
};
