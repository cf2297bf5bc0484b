/** Which snippets a folder holds. Each change is saved at once, and what the service refuses is taken back. */
import { useCallback, useEffect, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import {
  addResourceToFolder,
  editBulkResourceToFolder,
  getParticularFolderResourcesData,
  removeResourceFromFolder,
} from '#renderer/snippets/resourceActions.ts';
import type { ResourceFolder, Snippet } from '#renderer/snippets/snippetRecords.ts';

export const useFolderContents = ({ id, name }: ResourceFolder) => {
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const { particularFolderResources, particularFolderResourcesLoader, saveResourcesLoader } = useDashboard(
    (state) => state.resourcesReducer,
  );
  /** The folder whose list has arrived: until then the store holds that of the folder opened before. */
  const [loaded, setLoaded] = useState<number | null>(null);
  /** Counts the saves, after which the other pane is out of date. */
  const [saves, setSaves] = useState(0);

  const load = useCallback(async () => {
    const reply = await dispatch(
      getParticularFolderResourcesData({
        userId: userId ?? null,
        folderId: id,
        orderDirection: 'asc',
        orderBy: 'name',
      }),
    );
    if (reply) setLoaded(id);
  }, [dispatch, userId, id]);
  useEffect(() => void load(), [load]);

  const isReady = loaded === id;
  const held = isReady ? particularFolderResources : [];

  const save = async (snippets: readonly Snippet[]) => {
    const reply = await dispatch(
      editBulkResourceToFolder(
        snippets.map((snippet) => ({ ...snippet, folder_name: name })),
        id,
      ),
    );
    if (reply) setSaves((count) => count + 1);
    // Refused, or without those that were deleted elsewhere.
    if (reply?.data.data.length !== snippets.length) await load();
  };

  return {
    held,
    loading: particularFolderResourcesLoader,
    saving: saveResourcesLoader,
    isReady,
    saves,
    add(snippet: Snippet) {
      if (held.some((other) => other.id === snippet.id)) return;
      dispatch(addResourceToFolder(snippet));
      void save([...held, snippet]);
    },
    remove(snippet: Snippet) {
      dispatch(removeResourceFromFolder(snippet));
      void save(held.filter(({ id: other }) => other !== snippet.id));
    },
  };
};
