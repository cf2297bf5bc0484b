import { useCallback, useEffect, useRef, useState } from 'react';
import { getReferrals, resetReferrals } from '#renderer/foundation/actions/authActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import useLoadMoreSentinel from '#renderer/ui/useLoadMoreSentinel.ts';

const PAGE_SIZE = 20;
/** The end of the list is still in sight when nothing has come, and would ask again at once. */
const REST_MS = 5000;

/** The invitations, page by page as the list is scrolled. */
export const useReferrals = () => {
  const dispatch = useAppDispatch();
  const rows = useShared((state) => state.usersReducer.referrals);
  const loading = useShared((state) => state.usersReducer.referralsLoader);
  const [total, setTotal] = useState(0);
  const [reloading, setReloading] = useState(true);
  const [resting, setResting] = useState(false);
  const held = useRef({ page: 0, isLoading: false });

  const load = useCallback(
    async (fromStart = false) => {
      const list = held.current;
      if (list.isLoading) return;
      list.isLoading = true;
      if (fromStart) {
        setReloading(true);
        setTotal(0);
        list.page = 0;
        dispatch(resetReferrals());
      }
      const page = list.page + 1;
      const reply = await dispatch(
        getReferrals({ page, pageSize: PAGE_SIZE, q: '', orderDirection: 'desc', orderBy: 'created_at' }),
      );
      const count = Number(reply?.headers['x-total-count']);
      if (count >= 0) setTotal(count);
      if (reply?.data.data.length) list.page = page;
      list.isLoading = false;
      setReloading(false);
      setResting(!reply?.data.data.length);
    },
    [dispatch],
  );
  useEffect(() => void load(true), [load]);
  useEffect(() => {
    if (!resting) return undefined;
    const timer = setTimeout(() => setResting(false), REST_MS);
    return () => clearTimeout(timer);
  }, [resting]);

  const hasNextPage = rows.length < total;
  const [, { endRef }] = useLoadMoreSentinel({
    loading,
    hasNextPage,
    onLoadMore: load,
    disabled: reloading || resting,
    rootMargin: '0px 0px 400px 0px',
  });
  return { rows, loading: loading || reloading, hasNextPage, endRef, reload: () => load(true) };
};
