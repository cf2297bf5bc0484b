import type { RefObject } from 'react';

/** How near to the edge of its list a selected row may be, in px. */
const EDGE = 50;

/** Keeps the selected row of a list in view, with what comes next to it. */
export const scrollToElement = ({ current: container }: RefObject<HTMLElement | null>): void => {
  const selected = container?.querySelector('.selected');
  if (!container || !selected) return;
  const frame = container.getBoundingClientRect();
  const row = selected.getBoundingClientRect();
  if (frame.bottom - row.bottom < EDGE) selected.scrollIntoView({ behavior: 'smooth', block: 'start' });
  else if (row.top - frame.top < EDGE) selected.scrollIntoView({ behavior: 'smooth', block: 'end' });
};
