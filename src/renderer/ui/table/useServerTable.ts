/** A table whose rows the service searches, sorts and pages: its query, its loads and what `PagedTable` takes. */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestToken } from '#shared/requestToken.ts';
import { useServerReturn } from '../useServerReturn.ts';
import { rowsOfReply } from './rowsOfReply.ts';
import { type ClearedSort, type TableQuery, type TableSort, useTableQuery } from './tableQuery.ts';

interface Options<Row, Filters extends object> {
  /** The first order, further filters with their first values, and perhaps a page size. */
  first: TableSort & Filters & { pageSize?: number };
  /** Nothing, or an error, means that the load failed. */
  load(query: TableQuery & Filters): Promise<Reply<Wrapped<Row[]>> | undefined>;
  clearedSort?: ClearedSort;
  /** What else the rows depend on, such as whose they are: another value loads them anew. */
  of?: string | number | null | undefined;
}

interface Loaded<Row> {
  rows: Row[];
  total: number;
  /** What they answer. */
  query: TableQuery;
}

/** The last page that can have rows, when the one that was asked for has none. */
const pageWithRows = ({ page, pageSize }: TableQuery, total: number): number =>
  Math.max(0, Math.min(page, Math.ceil(total / pageSize)) - 1);

/**
 * `table` goes to `PagedTable` as it is. Rows stay until the answer to a new query is there; only the answer to
 * the latest load counts.
 */
export const useServerTable = <Row, Filters extends object = object>({
  first,
  load,
  clearedSort,
  of,
}: Options<Row, Filters>) => {
  const [firstSort] = useState<TableSort>({ orderBy: first.orderBy, orderDirection: first.orderDirection });
  const [query, setQuery] = useTableQuery<Filters>(first);
  const [loaded, setLoaded] = useState<Loaded<Row> | null>(null);
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading');
  const [answers] = useState(requestToken);
  const latest = useRef(load);
  latest.current = load;

  // biome-ignore lint/correctness/useExhaustiveDependencies: `of` stands for what `load` has closed over
  const read = useCallback(
    async (quiet: boolean) => {
      const isLatest = answers.next();
      if (!quiet) setState('loading');
      const reply = await latest.current(query).catch(() => undefined);
      if (!isLatest()) return;
      if (!reply) {
        // Below another search or on another page they would be taken for its answer.
        setLoaded((now) => (now?.query === query ? now : null));
        return setState((before) => (quiet && before === 'ready' ? before : 'failed'));
      }
      const next = { ...rowsOfReply<Row>(reply), query };
      if (next.rows.length === 0 && query.page > 0) {
        // The last rows of the page are gone.
        setQuery({ page: pageWithRows(query, next.total) } as Partial<TableQuery & Filters>);
        return;
      }
      setLoaded(next);
      setState('ready');
    },
    [answers, query, setQuery, of],
  );
  const reload = useCallback(() => read(false), [read]);
  /** As `reload`, but nobody has asked for it: it shows no loading, and over rows that stand no failure. */
  const refresh = useCallback(() => read(true), [read]);

  useEffect(() => {
    void reload();
    return answers.cancel;
  }, [answers, reload]);

  // Without rows the screen shows an `ErrorState`, which tries again itself.
  useServerReturn(() => {
    if (state !== 'failed') void refresh();
    else if (loaded?.rows.length) void reload();
  });

  return {
    table: {
      rows: loaded?.rows ?? [],
      total: loaded?.total ?? 0,
      loading: state === 'loading',
      query,
      onQuery: setQuery,
      firstSort,
      ...(clearedSort && { clearedSort }),
      onRetry: state === 'failed' ? () => void reload() : undefined,
    },
    /** Of what is being searched for, once it is known. */
    count: loaded?.query.q === query.q && state !== 'failed' ? loaded.total : undefined,
    /** After a change of the rows, and whenever they may be out of date. */
    reload,
    refresh,
  };
};
