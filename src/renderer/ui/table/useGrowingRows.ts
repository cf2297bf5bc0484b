/** Rows that come page by page as their list is scrolled. */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestToken } from '#shared/requestToken.ts';
import useLoadMoreSentinel from '../useLoadMoreSentinel.ts';
import { useServerReturn } from '../useServerReturn.ts';
import { rowsOfReply } from './rowsOfReply.ts';

interface Found<Row> {
  rows: Row[];
  total: number;
}

/** Whoever comes meanwhile moves the pages by one, so that a row comes twice. */
const withPage = <Row extends { id: number | string }>(
  held: Row[],
  { rows, total }: Found<Row>,
): Found<Row> => {
  const ids = new Set(held.map(({ id }) => id));
  const all = [...held, ...rows.filter(({ id }) => !ids.has(id))];
  // An empty page ends the list, whatever was counted.
  return { rows: all, total: rows.length ? total : all.length };
};

/** `load` stays the same function as long as it reads the same list. Nothing, or an error, is a failure. */
export const useGrowingRows = <Row extends { id: number | string }>(
  load: (page: number) => Promise<Reply<Wrapped<Row[]>> | undefined>,
) => {
  const [found, setFound] = useState<Found<Row> | null>(null);
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading');
  const [answers] = useState(requestToken);
  const next = useRef(0);
  const present = useRef(state);
  present.current = state;
  /** What runs may have been answered before the change. */
  const missed = useRef(false);

  const read = useCallback(
    async (page: number) => {
      const isLatest = answers.next();
      setState('loading');
      const reply = await load(page).catch(() => undefined);
      if (!isLatest()) return;
      if (!reply) return setState('failed');
      next.current = page + 1;
      setFound((before) => withPage(page === 0 ? [] : (before?.rows ?? []), rowsOfReply(reply)));
      setState('ready');
    },
    [answers, load],
  );

  const reload = useCallback(() => read(0), [read]);
  useEffect(() => {
    void reload();
    return answers.cancel;
  }, [answers, reload]);

  /** All pages that are there, in place: whoever has scrolled stays where they are. */
  const refresh = useCallback(async () => {
    if (present.current === 'failed') return reload();
    missed.current = present.current === 'loading';
    if (missed.current) return;
    const isLatest = answers.next();
    let fresh: Found<Row> = { rows: [], total: 0 };
    for (let page = 0; page < next.current; page += 1) {
      const reply = await load(page).catch(() => undefined);
      // Nobody has asked for it, so nobody is told of a failure.
      if (!isLatest() || !reply) return;
      fresh = withPage(fresh.rows, rowsOfReply(reply));
    }
    setFound(fresh);
  }, [answers, load, reload]);
  useEffect(() => {
    if (state === 'ready' && missed.current) void refresh();
  }, [state, refresh]);

  useServerReturn(() => (found ? refresh() : undefined));

  useEffect(() => {
    if (state !== 'failed') return undefined;
    // The end of the list is still in sight, and would ask again at once.
    const goOn = () => setState('ready');
    window.addEventListener('scroll', goOn, { capture: true, once: true });
    return () => window.removeEventListener('scroll', goOn, true);
  }, [state]);

  const hasMore = found !== null && found.rows.length < found.total;
  const [, { endRef }] = useLoadMoreSentinel({
    loading: state === 'loading',
    hasNextPage: hasMore,
    disabled: state === 'failed',
    rootMargin: '0px 0px 400px 0px',
    onLoadMore: () => read(next.current),
  });
  return {
    rows: found?.rows ?? [],
    total: found?.total ?? 0,
    /** Nothing is there to be shown yet. */
    isFirst: found === null,
    failed: state === 'failed',
    loading: state === 'loading',
    hasMore,
    /** For an element behind the last row. */
    endRef,
    reload,
    refresh,
  };
};
