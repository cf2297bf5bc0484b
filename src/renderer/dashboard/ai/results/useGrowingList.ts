/** A list that is read anew with a higher limit each time its end comes into sight. */
import { useCallback, useEffect, useRef, useState } from 'react';
import useLoadMoreSentinel from '#renderer/ui/useLoadMoreSentinel.ts';
import { requestToken } from '#shared/requestToken.ts';

interface Found {
  rows: unknown[];
  hasMore: boolean;
}

/** `read` stays the same function as long as it reads the same list. */
export const useGrowingList = <Answer extends Found>(
  read: (limit: number) => Promise<Answer>,
  step: number,
) => {
  const [found, setFound] = useState<Answer | null>(null);
  const [growing, setGrowing] = useState(false);
  const limit = useRef(step);
  const [answers] = useState(requestToken);

  const reload = useCallback(async () => {
    const isLatest = answers.next();
    const next = await read(limit.current);
    if (!isLatest()) return;
    setFound(next);
    setGrowing(false);
  }, [answers, read]);

  useEffect(() => {
    limit.current = step;
    void reload();
    return answers.cancel;
  }, [answers, reload, step]);

  const [endRef, { rootRef }] = useLoadMoreSentinel({
    loading: growing,
    hasNextPage: found?.hasMore === true,
    rootMargin: '0px 0px 80px 0px',
    onLoadMore: () => {
      limit.current += step;
      setGrowing(true);
      void reload();
    },
  });
  // The whole screen scrolls.
  const listRef = useCallback(
    (element: HTMLElement | null) => rootRef(element?.closest('main') ?? null),
    [rootRef],
  );
  return { found, setFound, growing, reload, listRef, endRef };
};
