/** The list of runs that grows while it is scrolled, and takes in news without losing the user's place. */
import { useCallback, useEffect } from 'react';
import { useStore } from 'react-redux';
import { clearUsageData, deleteUserUsage, getUserUsage } from '#renderer/dashboard/data/aiUsageActions.ts';
import { type DashboardState, useDashboard } from '#renderer/dashboard/data/stores.ts';
import { type ListMode, type SortOrder, usageCursorFor } from '#renderer/dashboard/data/usageRows.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useChange } from '#renderer/ui/useChange.ts';
import type { Id } from '#shared/records.ts';

const PAGE_SIZE = 10;
/** A refresh reads no more than this anew. */
const MAX_REFRESHED = 100;

export interface UsageList {
  feature: string;
  status: string;
  startDate: string | null;
  sortOrder: SortOrder;
}

export const useUsageHistory = ({ feature, status, startDate, sortOrder }: UsageList, refresh: number) => {
  const dispatch = useAppDispatch();
  const store = useStore<DashboardState>();
  const {
    data: rows,
    loader,
    error,
    keyset,
    hasMore,
    totalCount,
  } = useDashboard((state) => state.usageAnalyticsReducer);

  const load = useCallback(
    async (mode: ListMode) => {
      const held = store.getState().usageAnalyticsReducer;
      const count = held.data.length;
      await dispatch(
        getUserUsage({
          feature,
          status,
          startDate,
          sortOrder,
          mode,
          reset: mode === 'reset',
          generation: held.generation,
          page: mode === 'append' ? Math.floor(count / PAGE_SIZE) + 1 : 1,
          pageSize: mode === 'merge' ? Math.min(Math.max(count, PAGE_SIZE), MAX_REFRESHED) : PAGE_SIZE,
          cursor: mode === 'append' && held.keyset ? usageCursorFor(held.data.at(-1)) : null,
        }),
      );
    },
    [dispatch, store, feature, status, startDate, sortOrder],
  );

  const restart = useCallback(() => {
    // Counted on by the slice: an earlier list of this screen may still wait for an answer.
    dispatch(clearUsageData(store.getState().usageAnalyticsReducer.generation + 1));
    void load('reset');
  }, [dispatch, store, load]);
  useEffect(restart, [restart]);

  useChange(refresh, () => load('merge'));

  return {
    rows,
    loading: loader,
    failed: error,
    hasNextPage: rows.length > 0 && (keyset ? hasMore : rows.length < Number(totalCount)),
    loadMore: () => void load('append'),
    retry: () => void load(rows.length ? 'append' : 'reset'),
    /** True once it is gone. */
    async remove(id: Id): Promise<boolean> {
      try {
        const { success } = await dispatch(deleteUserUsage(id));
        // Where pages go by number, the next one would skip a row now.
        if (success && !keyset) restart();
        return success === true;
      } catch {
        return false;
      }
    },
  };
};
