/** Which snippets a folder holds. Each change is saved at once, and what the service refuses is taken back. */
import { useCallback, useEffect, useRef, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLibraryNews } from '#renderer/foundation/sync/useLibraryNews.ts';
import {
  addResourceToFolder,
  editBulkResourceToFolder,
  getParticularFolderResourcesData,
  removeResourceFromFolder,
} from '#renderer/snippets/resourceActions.ts';
import type { ResourceFolder, Snippet } from '#renderer/snippets/snippetRecords.ts';
import { isSame } from '#shared/changesBetween.ts';

export const useFolderContents = ({ id }: ResourceFolder) => {
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const { particularFolderResources, particularFolderResourcesLoader, saveResourcesLoader } = useDashboard(
    (state) => state.resourcesReducer,
  );
  /** Until this folder's list has arrived the store holds that of the folder opened before. */
  const [loaded, setLoaded] = useState<'no' | 'yes' | 'failed'>('no');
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
    setLoaded(reply ? 'yes' : 'failed');
  }, [dispatch, userId, id]);
  useEffect(() => void load(), [load]);
  // A save compares what came of it by itself.
  useLibraryNews(() => !saveResourcesLoader && load());
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const isReady = loaded === 'yes';
  const held = isReady ? particularFolderResources : [];

  const save = async (change: { added?: number[]; removed?: number[] }, shown: readonly Snippet[]) => {
    const reply = await dispatch(editBulkResourceToFolder(change, id));
    if (reply) setSaves((count) => count + 1);
    const ids = (snippets: readonly Snippet[] = []) => snippets.map((snippet) => snippet.id).toSorted();
    // Refused, or another computer has changed it, too. Another folder may be open by now.
    if (isOpen.current && !isSame(ids(reply?.data.data), ids(shown))) await load();
  };

  return {
    held,
    loading: particularFolderResourcesLoader && !isReady,
    saving: saveResourcesLoader,
    isReady,
    hasFailed: loaded === 'failed',
    load,
    saves,
    add(snippet: Snippet) {
      if (held.some((other) => other.id === snippet.id)) return;
      dispatch(addResourceToFolder(snippet));
      void save({ added: [snippet.id] }, [...held, snippet]);
    },
    remove(snippet: Snippet) {
      dispatch(removeResourceFromFolder(snippet));
      void save(
        { removed: [snippet.id] },
        held.filter((other) => other.id !== snippet.id),
      );
    },
  };
};
