/** What a table asks the service for: one page, in one order, of the rows that match. */
import { useCallback, useState } from 'react';

export interface TableSort {
  orderBy: string;
  orderDirection: 'asc' | 'desc';
}
export interface TableQuery extends TableSort {
  /** From 0. */
  page: number;
  pageSize: number;
  q: string;
}

const FIRST_SIZE = 10;

/** What `null` means, the click that clears a sort, differs from table to table. */
export type ClearedSort = 'flips' | 'goes back';

export const sortAfter = (
  now: TableSort,
  next: TableSort | null,
  first: TableSort,
  cleared: ClearedSort = 'flips',
): TableSort => {
  if (next) return next;
  if (cleared === 'goes back') return first;
  return { ...now, orderDirection: now.orderDirection === 'asc' ? 'desc' : 'asc' };
};

/**
 * The query with the one way to change it. Anything but the page changes what is on the pages, so the table is
 * on its first page then.
 */
export const useTableQuery = <Filters extends object = object>(
  first: TableSort & Filters & { pageSize?: number },
) => {
  const [query, setQuery] = useState<TableQuery & Filters>({
    page: 0,
    pageSize: FIRST_SIZE,
    q: '',
    ...first,
  });
  const change = useCallback(
    (next: Partial<TableQuery & Filters>) => setQuery((now) => ({ ...now, page: 0, ...next })),
    [],
  );
  return [query, change] as const;
};
