import ArrowForward from '@mui/icons-material/ArrowForward';
import Check from '@mui/icons-material/Check';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Box from '@mui/material/Box';
import Tooltip from '@mui/material/Tooltip';
import type { GridColDef } from '@mui/x-data-grid';
import { useState } from 'react';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLibraryNews } from '#renderer/foundation/sync/useLibraryNews.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { getAllGeneralResourcesData } from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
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
  const [shown, setShown] = useState<Snippet | null>(null);
  const { saves, isReady, saving } = contents;

  const { table, refresh } = useServerTable<Snippet>({
    first: { orderBy: 'name', orderDirection: 'asc' },
    // A save changes the rows' folders.
    of: saves,
    load: (query) => dispatch(getAllGeneralResourcesData({ ...query, userId: userId ?? null })),
  });

  useLibraryNews(refresh);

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
          <RowAction label={t('manageResources.preview')} of={row.name} onPress={() => setShown(row)}>
            <VisibilityOutlined />
          </RowAction>
          {held.has(row.id) ? (
            <Tooltip title={t('resourceCenter.addedStatus')}>
              <Check aria-label={t('resourceCenter.addedStatus')} sx={{ color: 'text.secondary', m: 0.75 }} />
            </Tooltip>
          ) : (
            <RowAction
              label={t('manageResources.addToFolder')}
              of={row.name}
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
        value={table.query.q}
        onSearch={(q) => table.onQuery({ q })}
        label={t('manageResources.searchResourcesByNameOrKey')}
        delayMs={SEARCH_DELAY_MS}
      />
      <PagedTable
        label={t('nav.myResources')}
        columns={columns}
        {...table}
        loading={table.loading || contents.loading}
        emptyTitle={t('manageResources.noResourcesAvailable')}
      />
      <FolderPreviewResourceModal snippet={shown} onClose={() => setShown(null)} />
    </Box>
  );
};
