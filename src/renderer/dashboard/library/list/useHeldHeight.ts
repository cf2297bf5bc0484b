import { useEffect, useRef } from 'react';

/**
 * A search that finds less makes the page shorter, and would pull the search field away from whoever types in it:
 * scrolled down, the element stays as high as it is seen.
 */
export const useHeldHeight = () => {
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const held = element.current;
    const page = held?.closest('main');
    if (!held || !page) return undefined;
    const hold = () => {
      const { paddingTop, paddingBottom } = getComputedStyle(page);
      const height =
        page.scrollTop + page.clientHeight - Number.parseFloat(paddingTop) - Number.parseFloat(paddingBottom);
      held.style.minHeight = page.scrollTop > 0 ? `${height}px` : '';
    };
    page.addEventListener('scroll', hold, { passive: true });
    return () => page.removeEventListener('scroll', hold);
  }, []);
  return element;
};
