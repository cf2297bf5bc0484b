import { useEffect, useState } from 'react';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { SNIPPETS_CHANGED } from '#renderer/snippets/resourceActions.ts';

/** Counts up whenever the user's snippets are others than before. */
export const useLibraryChanges = (): number => {
  const [changes, setChanges] = useState(0);
  useEffect(() => {
    const count = () => setChanges((before) => before + 1);
    window.addEventListener(SNIPPETS_CHANGED, count);
    const end = resourceSyncService.subscribeLibrary(count);
    return () => {
      window.removeEventListener(SNIPPETS_CHANGED, count);
      end();
    };
  }, []);
  return changes;
};
