/** The user's folders, page by page, and how many there are. */
import { useCallback, useEffect } from 'react';
import { useDashboard } from '#renderer/dashboard/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import {
  getDeletedGeneralResourceFolders,
  getDeletedResourceFoldersCount,
  getResourceFoldersCount,
  getTableResourceFolders,
} from '#renderer/snippets/resourceFolderActions.ts';
import { rowsOfReply } from '#renderer/ui/table/rowsOfReply.ts';
import { useTableQuery } from '#renderer/ui/table/tableQuery.ts';

const BY_NAME = { orderBy: 'name', orderDirection: 'desc' } as const;

export const useFolderTable = (inTrash: boolean) => {
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const state = useDashboard(({ resourceFoldersReducer }) => resourceFoldersReducer);
  const [query, setQuery] = useTableQuery(BY_NAME);

  const reloadRows = useCallback(
    () =>
      dispatch(
        inTrash
          ? getDeletedGeneralResourceFolders({ ...query, userId, destroy_time: true })
          : getTableResourceFolders({ ...query, userId }),
      ),
    [dispatch, inTrash, query, userId],
  );
  const reloadCount = useCallback(
    () =>
      dispatch(
        inTrash
          ? getDeletedResourceFoldersCount({ userId, destroy_time: true })
          : getResourceFoldersCount({ userId }),
      ),
    [dispatch, inTrash, userId],
  );
  useEffect(() => void reloadRows(), [reloadRows]);
  useEffect(() => void reloadCount(), [reloadCount]);

  return {
    table: {
      ...rowsOfReply(inTrash ? state.deletedGeneralResourceFolders : state.tableResourceFolders),
      loading: inTrash ? state.deletedGeneralResourceFoldersLoader : state.tableResourceFoldersLoader,
      query,
      onQuery: setQuery,
    },
    count: inTrash ? state.deletedResourceFoldersCount : state.resourceFoldersCount,
    countLoading: inTrash ? state.deletedResourceFoldersCountLoader : state.resourceFoldersCountLoader,
    reload: () => {
      void reloadRows();
      void reloadCount();
    },
  };
};
