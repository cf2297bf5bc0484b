import ArrowBack from '@mui/icons-material/ArrowBack';
import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import { useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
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
import { SearchRow } from '#renderer/ui/table/SearchRow.tsx';
import { TrashActions } from '#renderer/ui/table/TrashActions.tsx';
import { TrashButtons } from '#renderer/ui/table/TrashButtons.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { useLimit } from './folderLimits.ts';
import { useFolderTable } from './useFolderTable.ts';

interface Props {
  onBack(): void;
  onRestored(): void;
}

export const ResourceFolderTrash = ({ onBack, onRestored }: Props) => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const max = useLimit('maxResourceFolders');
  const { table, count, countLoading, reload } = useFolderTable(true);
  const [selected, setSelected] = useState<ReadonlySet<number>>(new Set());
  const [ask, dialog] = useConfirm();

  const remove = ({ id }: ResourceFolder) =>
    ask({
      title: t('manageResources.folderDeleteConfirmPermanent'),
      run: () => dispatch(deleteResourceFolder(id, true)),
      reload,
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
      reload,
      after: () => {
        setSelected(new Set());
        dispatch(setSnackbarMessage(t('manageResources.foldersDeletedSuccess'), 'success'));
      },
    });

  const columns: GridColDef<ResourceFolder>[] = [
    { field: 'name', headerName: t('manageResources.columnName'), flex: 2 },
    dateColumn('createdAt', t('manageResources.creationDate'), locale),
    dateColumn('updatedAt', t('manageResources.updatedAt'), locale),
    {
      field: 'actions',
      headerName: t('manageResources.columnActions'),
      sortable: false,
      width: 110,
      renderCell: ({ row }) => (
        <TrashActions name={row.name} onRemove={() => remove(row)} onRestore={() => restore(row)} />
      ),
    },
  ];

  return (
    <Box className="ResourceFolderTrashWrapper" sx={{ display: 'grid', gap: 2 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 3 }}>
        <AppButton autoFocus className="main-btn-secondary" icon={<ArrowBack />} onClick={onBack}>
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
      <SearchRow {...table} label={t('manageResources.searchByFolderName')}>
        <TrashButtons
          selected={selected.size}
          selectedText={t('manageResources.deleteSelectedFolders', { count: selected.size })}
          onDeleteSelected={() =>
            removeMany(t('manageResources.folderDeleteMultipleConfirm', { count: selected.size }), [
              ...selected,
            ])
          }
          canClear={table.total > 0}
          onClear={() => removeMany(t('manageResources.folderDeleteAllConfirm'), null)}
        />
      </SearchRow>
      <PagedTable
        label={t('manageResources.trash')}
        columns={columns}
        {...table}
        emptyTitle={t('manageResources.noFolders')}
        selected={selected}
        onSelect={setSelected}
      />
      {dialog}
    </Box>
  );
};
