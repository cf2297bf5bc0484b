import { useEffect, useState } from 'react';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import type { Id } from '#shared/records.ts';
import { pickReachableBareKey, pickReachableTriggerKey } from '#shared/snippet/exampleTrigger.ts';

/** Right after a sign-in the library is still on its way. */
const RETRY_MS = 1500;
const RETRIES = 10;

/** A trigger that will work when it is typed, and its bare key. `version` changes with the library. */
export const useExampleTrigger = (userId: Id | undefined, version: unknown) => {
  const [example, setExample] = useState({ literal: ';hello', bareKey: 'hello' });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another library may have a better one
  useEffect(() => {
    if (!userId) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isCancelled = false;
    const read = async (retries: number) => {
      const rows = await resourceSyncService.ownedRows(userId).catch(() => []);
      if (isCancelled) return;
      if (rows.length > 0) {
        setExample({ literal: pickReachableTriggerKey(rows), bareKey: pickReachableBareKey(rows) });
      } else if (retries > 0) timer = setTimeout(() => void read(retries - 1), RETRY_MS);
    };
    void read(RETRIES);
    return () => {
      isCancelled = true;
      clearTimeout(timer);
    };
  }, [userId, version]);
  return example;
};
