import { useCallback, useEffect, useRef, useState } from 'react';

interface Options {
  loading: boolean;
  hasNextPage: boolean;
  onLoadMore(): unknown;
  disabled?: boolean;
  /** How far from the visible area the list already grows. */
  rootMargin?: string;
}

type SetElement = (element: Element | null) => void;

/**
 * For lists that grow while they are scrolled: the first result goes to an element after the last row, `rootRef`
 * to the container that scrolls. Where that is the whole screen, `endRef` alone does for both. A page that doesn't fill the container is followed by the next one.
 */
const useLoadMoreSentinel = (options: Options): [SetElement, { rootRef: SetElement; endRef: SetElement }] => {
  const { loading, hasNextPage, disabled, rootMargin } = options;
  const [sentinel, setSentinel] = useState<Element | null>(null);
  const [root, setRoot] = useState<Element | null>(null);
  const latest = useRef(options);
  useEffect(() => {
    latest.current = options;
  });

  const waits = !loading && hasNextPage && !disabled;
  useEffect(() => {
    if (!sentinel || !waits) return undefined;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) latest.current.onLoadMore();
      },
      { root, rootMargin },
    );
    observer.observe(sentinel);
    return () => observer.disconnect();
  }, [sentinel, root, rootMargin, waits]);

  const endRef = useCallback((element: Element | null) => {
    setRoot(element?.closest('main') ?? null);
    setSentinel(element);
  }, []);
  return [setSentinel, { rootRef: setRoot, endRef }];
};

export default useLoadMoreSentinel;
