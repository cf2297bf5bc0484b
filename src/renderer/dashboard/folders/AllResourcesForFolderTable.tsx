import ArrowForward from '@mui/icons-material/ArrowForward';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import { useEffect, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { getAllGeneralResourcesData } from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { rowsOfReply } from '#renderer/ui/table/rowsOfReply.ts';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { useTableQuery } from '#renderer/ui/table/tableQuery.ts';
import { FolderPreviewResourceModal } from './FolderPreviewResourceModal.tsx';
import type { useFolderContents } from './useFolderContents.ts';

const SEARCH_DELAY_MS = 600;

/** All snippets of the user, each with an arrow that puts it into the folder. */
export const AllResourcesForFolderTable = ({
  contents,
}: {
  contents: ReturnType<typeof useFolderContents>;
}) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const { generalResources, generalResourcesLoader } = useDashboard((state) => state.resourcesReducer);
  const [query, setQuery] = useTableQuery({ orderBy: 'name', orderDirection: 'asc' });
  const [shown, setShown] = useState<Snippet | null>(null);
  const { saves, isReady, saving } = contents;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a save changes the rows' folders
  useEffect(() => {
    void dispatch(getAllGeneralResourcesData({ ...query, userId: userId ?? null }));
  }, [dispatch, query, userId, saves]);

  const held = new Set(contents.held.map(({ id }) => id));
  const columns: GridColDef<Snippet>[] = [
    {
      field: 'actions',
      headerName: '',
      sortable: false,
      filterable: false,
      disableColumnMenu: true,
      width: 120,
      renderCell: ({ row }) => (
        <>
          <RowAction label={`${t('manageResources.preview')}: ${row.name}`} onPress={() => setShown(row)}>
            <VisibilityOutlined />
          </RowAction>
          {held.has(row.id) ? (
            <Box component="span" sx={{ color: 'text.secondary', ml: 0.5 }}>
              {t('resourceCenter.addedStatus')}
            </Box>
          ) : (
            <RowAction
              label={`${t('manageResources.addToFolder')}: ${row.name}`}
              disabled={saving || !isReady}
              onPress={() => contents.add(row)}
            >
              <ArrowForward />
            </RowAction>
          )}
        </>
      ),
    },
    { field: 'name', headerName: t('manageResources.resourceNameColumn'), flex: 3 },
    {
      field: 'folder_name',
      headerName: t('manageResources.folderName'),
      flex: 2,
      valueFormatter: (name: string | null) => name || '-',
    },
  ];

  return (
    <Box
      className="AllResourcesForFolderTableWrapper"
      sx={{ display: 'grid', alignContent: 'start', gap: 2 }}
    >
      <SearchField
        value={query.q}
        onSearch={(q) => setQuery({ q })}
        label={t('manageResources.searchResourcesByNameOrKey')}
        delayMs={SEARCH_DELAY_MS}
      />
      <PagedTable
        label={t('nav.myResources')}
        columns={columns}
        {...rowsOfReply(generalResources)}
        loading={generalResourcesLoader || contents.loading}
        query={query}
        onQuery={setQuery}
        emptyTitle={t('manageResources.noResourcesAvailable')}
      />
      <FolderPreviewResourceModal snippet={shown} onClose={() => setShown(null)} />
    </Box>
  );
};
