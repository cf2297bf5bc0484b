/** The deleted snippets of one library: back to it, or gone for good. */

import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import { useCallback, useEffect, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLibraryNews } from '#renderer/foundation/sync/useLibraryNews.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { displayTriggerOf } from '#renderer/snippets/displayTriggerOf.ts';
import {
  deleteMultipleResourcesPermanently,
  deleteResource,
  getDeletedResourcesCount,
  getDeletedResourcesData,
  restoreResource,
} from '#renderer/snippets/resourceActions.ts';
import type { Snippet, SnippetScope } from '#renderer/snippets/snippetRecords.ts';
import { TYPE_LOOKS, TypeChoice } from '#renderer/snippets/TypeChoice.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { SearchRow } from '#renderer/ui/table/SearchRow.tsx';
import { TrashActions } from '#renderer/ui/table/TrashActions.tsx';
import { TrashButtons } from '#renderer/ui/table/TrashButtons.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { EVERY_TYPE } from '#shared/snippet/snippetTypes.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { DeletedResourceProgressBar } from './DeletedResourceProgressBar.tsx';
import { mayChange } from './rowRights.ts';

export interface DeletedResourcesModalData extends SnippetScope {
  /** After a restoration: the library behind the dialog is out of date. */
  updateResourcesTable?(): void;
}

const STOP = '\u26d4\ufe0f';
const INFORMATION = '\u2139\ufe0f';

export const DeletedResourcesModal = () => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const data = useShared((state) => state.modalReducer.data) as DeletedResourcesModalData | undefined;
  const { companyId, selfTeams, isShared, updateResourcesTable } = data ?? {};
  const isPersonal = !companyId && !selfTeams && !isShared;
  const { deletedResourcesCount, deleteButtonsLoader } = useDashboard((state) => state.resourcesReducer);
  const [selected, setSelected] = useState<ReadonlySet<number>>(new Set());
  const [ask, dialog] = useConfirm();
  const userId = user?.id ?? null;

  const {
    table,
    reload: reloadRows,
    refresh,
  } = useServerTable<Snippet, { type: string }>({
    first: { orderBy: 'name', orderDirection: 'desc', type: EVERY_TYPE },
    of: userId,
    load: (wanted) =>
      dispatch(
        getDeletedResourcesData({
          ...wanted,
          userId,
          destroy_time: true,
          ...(companyId && { companyId }),
          ...(selfTeams && { selfTeams }),
          ...(isShared && { isShared }),
        }),
      ),
  });
  const { query, onQuery, rows } = table;
  const reloadCount = useCallback(() => {
    if (isPersonal) void dispatch(getDeletedResourcesCount({ userId, destroy_time: true }));
  }, [dispatch, isPersonal, userId]);
  useEffect(reloadCount, [reloadCount]);
  useLibraryNews(() => {
    void refresh();
    reloadCount();
  });

  // Also after a refusal: another computer may have restored what still stands here.
  const reload = () => {
    void reloadRows();
    reloadCount();
  };
  const follow = (message: TextIn<'manageResources'>) => () => {
    setSelected(new Set());
    dispatch(setSnackbarMessage(t(`manageResources.${message}`), 'success'));
  };

  const remove = ({ id, key }: Snippet) =>
    ask({
      title: `${STOP} ${t('manageResources.permanentDeleteConfirm')}`,
      run: () => dispatch(deleteResource({ id, key }, true)),
      reload,
      after: follow('resourceDeleted'),
    });
  const restore = (snippet: Snippet) =>
    ask({
      title: `${INFORMATION} ${t('manageResources.restoreResourceConfirm')}`,
      run: () => dispatch(restoreResource(snippet)),
      reload,
      after: () => {
        follow('restoredResource')();
        updateResourcesTable?.();
      },
    });
  const removeMany = (title: string, ids: number[] | null) =>
    ask({
      title,
      run: () => dispatch(deleteMultipleResourcesPermanently(ids, ids === null)),
      reload,
      after: follow('resourcesDeletedSuccess'),
    });

  const isMine = (row: Snippet) =>
    mayChange(row, user, { ...(companyId && { companyId }), ...(selfTeams && { selfTeams }) });
  const columns: GridColDef<Snippet>[] = [
    {
      field: 'actions',
      headerName: t('manageResources.columnActions'),
      sortable: false,
      width: 110,
      renderCell: ({ row }) =>
        isMine(row) && (
          <TrashActions name={row.name} onRemove={() => remove(row)} onRestore={() => restore(row)} />
        ),
    },
    { field: 'name', headerName: t('manageResources.columnName'), flex: 2 },
    ...(isPersonal
      ? []
      : [{ field: 'teamName', headerName: t('teams.teamName'), flex: 1, sortable: false } as const]),
    {
      field: 'key',
      headerName: t('manageResources.columnKey'),
      flex: 1,
      valueGetter: (_, row) => displayTriggerOf(row, rows),
    },
    {
      field: 'type',
      headerName: t('manageResources.resourceTypeColumn'),
      width: 140,
      valueFormatter: (type: Snippet['type']) => (TYPE_LOOKS[type] ? t(TYPE_LOOKS[type].text) : ''),
    },
    dateColumn('destroyTime', t('manageResources.deletedDate'), locale),
  ];

  return (
    <DialogFrame
      title={t('manageResources.deletedResourcesTitle')}
      closeLabel={t('manageResources.closeDeletedResourcesModalAria')}
      width={1100}
    >
      <Box className="DeletedResourcesModalWrapper" sx={{ display: 'grid', gap: 2 }}>
        {isPersonal && (
          <DeletedResourceProgressBar limit={Number(user?.appSettings?.maxDeletedResources ?? 0)} />
        )}
        <SearchRow query={query} onQuery={onQuery} label={t('manageResources.searchByNameOrKey')}>
          <TypeChoice value={query.type} all={EVERY_TYPE} onChange={(type) => onQuery({ type })} />
          <TrashButtons
            selected={selected.size}
            selectedText={t('manageResources.deleteSelectedResourcesButton', { count: selected.size })}
            onDeleteSelected={() =>
              removeMany(
                `${STOP} ${t('manageResources.permanentDeleteMultipleConfirm', { count: selected.size })}`,
                [...selected],
              )
            }
            canClear={isPersonal && deletedResourcesCount > 0}
            onClear={() => removeMany(t('manageResources.permanentDeleteAllConfirm'), null)}
            busy={deleteButtonsLoader}
          />
        </SearchRow>
        <PagedTable
          label={t('manageResources.deletedResourcesTitle')}
          columns={columns}
          {...table}
          emptyTitle={t('manageResources.noResourcesAvailable')}
          narrowed={query.q !== '' || query.type !== EVERY_TYPE}
          selected={selected}
          onSelect={setSelected}
          maySelect={isMine}
        />
      </Box>
      {dialog}
    </DialogFrame>
  );
};
