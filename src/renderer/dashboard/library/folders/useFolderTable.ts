/** The user's folders, page by page, and how many there are. */
import { useCallback, useEffect } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import {
  getDeletedGeneralResourceFolders,
  getDeletedResourceFoldersCount,
  getResourceFoldersCount,
  getTableResourceFolders,
} from '#renderer/snippets/resourceFolderActions.ts';
import type { ResourceFolder } from '#renderer/snippets/snippetRecords.ts';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';

export const useFolderTable = (inTrash: boolean) => {
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const state = useDashboard(({ resourceFoldersReducer }) => resourceFoldersReducer);
  const { table, reload: reloadRows } = useServerTable<ResourceFolder>({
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
