/** A list of examples that grows while it is scrolled, and begins anew with each change of what it shows. */
import { useCallback, useEffect, useRef, useState } from 'react';
import { getResourceExamplesData, resetResourceExamples } from '#renderer/dashboard/data/exampleActions.ts';
import type { ResourceExampleListQuery } from '#renderer/dashboard/data/exampleRecords.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import useLoadMoreSentinel from '#renderer/ui/useLoadMoreSentinel.ts';

export const useExampleList = (
  query: ResourceExampleListQuery & { pageSize: number },
  rootMargin: string,
) => {
  const dispatch = useAppDispatch();
  const { resourceExamples: rows, resourceExamplesLoading: loading } = useDashboard(
    (state) => state.resourceExamplesReducer,
  );
  const [total, setTotal] = useState(0);
  const [failed, setFailed] = useState(false);
  const [isReady, setIsReady] = useState(false);
  const list = useRef({ run: 0, page: 0 });
  const wanted = JSON.stringify(query);

  const load = useCallback(async () => {
    const { run, page } = list.current;
    const reply = await dispatch(
      getResourceExamplesData({
        ...(JSON.parse(wanted) as ResourceExampleListQuery),
        page: page + 1,
        orderBy: 'created_at',
      }),
    );
    if (run !== list.current.run) return;
    setFailed(!reply);
    if (!reply?.data.data.length) return;
    list.current.page = page + 1;
    setTotal(Number(reply.headers['x-total-count'] ?? 0));
  }, [dispatch, wanted]);

  const reset = useCallback(() => {
    list.current = { run: list.current.run + 1, page: 0 };
    setTotal(0);
    dispatch(resetResourceExamples());
  }, [dispatch]);

  const reload = useCallback(async () => {
    reset();
    const { run } = list.current;
    await load();
    if (run === list.current.run) setIsReady(true);
  }, [reset, load]);
  useEffect(() => void reload(), [reload]);

  const hasNextPage = rows.length > 0 && rows.length < total;
  const [markerRef] = useLoadMoreSentinel({
    loading,
    hasNextPage,
    onLoadMore: load,
    disabled: !isReady,
    rootMargin,
  });
  return { rows, loading, failed, isReady, hasNextPage, markerRef, reload, reset };
};
