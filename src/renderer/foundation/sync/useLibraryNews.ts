import { useEffect, useRef } from 'react';
import { timerBag } from '#shared/timerBag.ts';
import { resourceSyncService } from './resourceSyncService.ts';

/** Several syncs may follow one change. */
const QUIET_MS = 400;

/** For lists of snippets or folders, in the trash too: what changes on another computer comes with a sync. */
export const useLibraryNews = (refresh: () => unknown): void => {
  const latest = useRef(refresh);
  latest.current = refresh;
  useEffect(() => {
    const timers = timerBag();
    const end = resourceSyncService.subscribeLibrary(() =>
      timers.after('refresh', QUIET_MS, () => latest.current()),
    );
    return () => {
      end();
      timers.stopAll();
    };
  }, []);
};
