import { useEffect, useReducer } from 'react';
import { useExpansionReadiness } from '#renderer/dashboard/expansion/health/useExpansionReadiness.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';

/** The symbol that this user's triggers begin with, or would best begin with on this keyboard. */
export const useTypeableHintPrefix = (isEnabled = true): string | null => {
  const userId = useShared((state) => state.usersReducer.user?.id);
  const { prefix, reason } = useExpansionReadiness();
  const [, refresh] = useReducer((count: number) => count + 1, 0);

  useEffect(() => {
    if (!isEnabled) return;
    const load = () => void resourceSyncService.refreshTeachPrefix(userId);
    const end = resourceSyncService.subscribeTeachPrefix(refresh);
    load();
    window.addEventListener('focus', load);
    return () => {
      end();
      window.removeEventListener('focus', load);
    };
  }, [isEnabled, userId]);

  if (!isEnabled) return null;
  return (reason !== 'unmounted' && prefix) || resourceSyncService.getTeachPrefix(userId);
};
