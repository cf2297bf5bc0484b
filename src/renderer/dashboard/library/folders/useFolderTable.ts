/** The user's folders, page by page, and how many there are. */
import { useCallback, useEffect } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLibraryNews } from '#renderer/foundation/sync/useLibraryNews.ts';
import {
  getDeletedGeneralResourceFolders,
  getDeletedResourceFoldersCount,
  getResourceFoldersCount,
  getTableResourceFolders,
} from '#renderer/snippets/resourceFolderActions.ts';
import type { ResourceFolder } from '#renderer/snippets/snippetRecords.ts';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';

/** The library behind the dialog shows each snippet's folder. */
export interface FoldersManagementModalData {
  getResourceFolders?(): void;
  getResourcesData?(): void;
}

/** Brings the screen behind the dialog up to date. */
export const useRefreshLibrary = () => {
  const data = useShared((state) => state.modalReducer.data) as FoldersManagementModalData | undefined;
  return () => {
    data?.getResourceFolders?.();
    data?.getResourcesData?.();
  };
};

export const useFolderTable = (inTrash: boolean) => {
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const state = useDashboard(({ resourceFoldersReducer }) => resourceFoldersReducer);
  const {
    table,
    reload: reloadRows,
    refresh,
  } = useServerTable<ResourceFolder>({
    first: { orderBy: 'name', orderDirection: 'desc' },
    of: userId,
    load: (query) =>
      dispatch(
        inTrash
          ? getDeletedGeneralResourceFolders({ ...query, userId, destroy_time: true })
          : getTableResourceFolders({ ...query, userId }),
      ),
  });
  const reloadCount = useCallback(
    () =>
      dispatch(
        inTrash
          ? getDeletedResourceFoldersCount({ userId, destroy_time: true })
          : getResourceFoldersCount({ userId }),
      ),
    [dispatch, inTrash, userId],
  );
  useEffect(() => void reloadCount(), [reloadCount]);
  useLibraryNews(() => {
    void refresh();
    void reloadCount();
  });

  return {
    table,
    count: inTrash ? state.deletedResourceFoldersCount : state.resourceFoldersCount,
    countLoading: inTrash ? state.deletedResourceFoldersCountLoader : state.resourceFoldersCountLoader,
    reload: () => {
      void reloadRows();
      void reloadCount();
    },
  };
};
