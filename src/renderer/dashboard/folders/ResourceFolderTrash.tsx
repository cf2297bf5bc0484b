import ArrowBack from '@mui/icons-material/ArrowBack';
import DeleteForeverOutlined from '@mui/icons-material/DeleteForeverOutlined';
import RestoreFromTrash from '@mui/icons-material/RestoreFromTrash';
import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import { useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import {
  deleteMultipleResourceFoldersPermanently,
  deleteResourceFolder,
  restoreFolderResource,
} from '#renderer/snippets/resourceFolderActions.ts';
import type { ResourceFolder } from '#renderer/snippets/snippetRecords.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { LimitBar } from '#renderer/ui/QuantityProgressBar.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { TrashButtons } from '#renderer/ui/table/TrashButtons.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { useLimit } from './folderLimits.ts';
import { useFolderTable } from './useFolderTable.ts';

const SEARCH_DELAY_MS = 600;

interface Props {
  onBack(): void;
  onRestored(): void;
}

export const ResourceFolderTrash = ({ onBack, onRestored }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const max = useLimit('maxResourceFolders');
  const { rows, total, loading, count, countLoading, query, setQuery, reload } = useFolderTable(true);
  const [selected, setSelected] = useState<ReadonlySet<number>>(new Set());
  const [ask, dialog] = useConfirm();

  const remove = ({ id }: ResourceFolder) =>
    ask({
      title: t('manageResources.folderDeleteConfirmPermanent'),
      run: () => dispatch(deleteResourceFolder(id, true)),
      after: reload,
    });
  const restore = ({ id }: ResourceFolder) =>
    ask({
      title: t('manageResources.folderRestoreConfirm'),
      run: () => dispatch(restoreFolderResource(id)),
      after: () => {
        reload();
        onRestored();
      },
    });
  const removeMany = (title: string, ids: number[] | null) =>
    ask({
      title,
      run: () => dispatch(deleteMultipleResourceFoldersPermanently(ids, ids === null)),
      after: () => {
        setSelected(new Set());
        reload();
        dispatch(setSnackbarMessage(t('manageResources.foldersDeletedSuccess'), 'success'));
      },
    });

  const columns: GridColDef<ResourceFolder>[] = [
    { field: 'name', headerName: t('manageResources.columnName'), flex: 2 },
    dateColumn('createdAt', t('manageResources.creationDate')),
    dateColumn('updatedAt', t('manageResources.updatedAt')),
    {
      field: 'actions',
      headerName: t('manageResources.columnActions'),
      sortable: false,
      width: 110,
      renderCell: ({ row }) => (
        <>
          <RowAction
            label={`${t('manageResources.permanentlyDelete')}: ${row.name}`}
            onPress={() => remove(row)}
          >
            <DeleteForeverOutlined />
          </RowAction>
          <RowAction label={`${t('manageResources.restore')}: ${row.name}`} onPress={() => restore(row)}>
            <RestoreFromTrash />
          </RowAction>
        </>
      ),
    },
  ];

  return (
    <Box className="ResourceFolderTrashWrapper" sx={{ display: 'grid', gap: 2 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 3 }}>
        <AppButton autoFocus className="main-btn-primary" icon={<ArrowBack />} onClick={onBack}>
          {t('manageResources.backToFolders')}
        </AppButton>
        <LimitBar
          className="DeletedResourceFoldersProgressBarWrapper"
          loading={countLoading}
          value={count}
          max={max}
        >
          {t(`manageResources.${count === 1 ? 'deletedFolderOutOf' : 'deletedFoldersOutOf'}`, { count, max })}
        </LimitBar>
      </Box>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5 }}>
        <SearchField
          value={query.q}
          onSearch={(q) => setQuery({ q })}
          label={t('manageResources.searchByFolderName')}
          delayMs={SEARCH_DELAY_MS}
          sx={{ flex: '1 1 240px' }}
        />
        <TrashButtons
          selected={selected.size}
          selectedText={t('manageResources.deleteSelectedFolders', { count: selected.size })}
          onDeleteSelected={() =>
            removeMany(t('manageResources.folderDeleteMultipleConfirm', { count: selected.size }), [
              ...selected,
            ])
          }
          canClear={total > 0}
          onClear={() => removeMany(t('manageResources.folderDeleteAllConfirm'), null)}
        />
      </Box>
      <PagedTable
        label={t('manageResources.trash')}
        columns={columns}
        rows={rows}
        total={total}
        loading={loading}
        query={query}
        onQuery={setQuery}
        emptyTitle={t('manageResources.noRows')}
        selected={selected}
        onSelect={setSelected}
      />
      {dialog}
    </Box>
  );
};
