/** The library's rows as far as the screen needs them. A change of the query keeps the old rows until new ones are there. */

import { useCallback, useEffect, useRef, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLibraryNews } from '#renderer/foundation/sync/useLibraryNews.ts';
import {
  getResourcesCount,
  getResourcesData,
  getResourcesDataHere,
  noteResourcesCount,
  resetResources,
} from '#renderer/snippets/resourceActions.ts';
import type { OrderDirection, Snippet, SnippetScope } from '#renderer/snippets/snippetRecords.ts';
import { EVERY_TYPE } from '#shared/snippet/snippetTypes.ts';
import { FIRST_ROWS, MOST_AT_ONCE, nextPage } from './nextPage.ts';

export interface LibraryQuery {
  q: string;
  type: string;
  orderBy: string;
  orderDirection: OrderDirection;
  /** Ids of folders with commas between them. */
  folderId?: string;
  teamId?: string;
}

const OWN: SnippetScope = {};

/** `scope` stays the same object as long as it is the same library. */
export const useSnippetLibrary = (query: LibraryQuery, scope = OWN) => {
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const stored = useDashboard((state) => state.resourcesReducer.resourcesData);
  /** What came of the last load; each one draws the list anew, which then may ask for more. */
  const [result, setResult] = useState<{ total: number | null; failed: boolean }>({
    total: null,
    failed: false,
  });
  const { total, failed } = result;
  const shown = useRef<Snippet[]>([]);
  /** One load at a time; a new query makes the running one worthless. */
  const load = useRef({ run: 0, first: FIRST_ROWS, loaded: 0, busy: false, isHere: false });
  const { q, type, orderBy, orderDirection, folderId, teamId } = query;
  const isWhole = !q && (!type || type === EVERY_TYPE) && !folderId && !teamId;

  const more = useCallback(async () => {
    const state = load.current;
    if (state.busy) return;
    state.busy = true;
    const { run } = state;
    const page = nextPage(state.loaded, state.first);
    const asked = {
      ...page,
      q,
      type,
      orderBy,
      orderDirection,
      userId,
      reset: page.page === 0,
      ...(folderId && { folderId }),
      ...(teamId && { teamId }),
      ...scope,
    };
    const reply = state.isHere ? undefined : await dispatch(getResourcesData(asked));
    if (run !== load.current.run) return;
    if (!reply) {
      // This computer has the library too.
      const mayAnswer = state.loaded === 0 || state.isHere;
      const found = mayAnswer ? await dispatch(getResourcesDataHere(asked)) : null;
      if (run !== load.current.run) return;
      state.busy = false;
      // An empty copy may never have been filled.
      state.isHere = found !== null && (found > 0 || !isWhole);
      if (state.isHere) state.loaded += page.pageSize;
      if (found && isWhole) dispatch(noteResourcesCount(found));
      setResult(({ total }) => ({ total: state.isHere ? found : total, failed: true }));
      return;
    }
    state.busy = false;
    state.loaded += page.pageSize;
    const found = Number(reply.headers['x-total-count'] ?? reply.data.data.length);
    if (isWhole) dispatch(noteResourcesCount(found));
    setResult({ total: found, failed: false });
  }, [dispatch, userId, q, type, orderBy, orderDirection, folderId, teamId, scope, isWhole]);

  const reload = useCallback(
    async (first = FIRST_ROWS) => {
      load.current = { run: load.current.run + 1, first, loaded: 0, busy: false, isHere: false };
      dispatch(resetResources());
      await more();
    },
    [dispatch, more],
  );

  const latest = useRef(reload);
  latest.current = reload;
  /**
   * As much as was there, so that nobody loses the place in the list. Whoever calls it after a slow save or deletion
   * means the query of now: the user may have searched on since.
   */
  const refresh = useCallback(() => {
    // Each change of a shared library comes here on every computer: the list tells the count when it can.
    if (!isWhole) void dispatch(getResourcesCount({ userId, noLoader: true, ...scope }));
    return latest.current(Math.min(load.current.loaded, MOST_AT_ONCE) || FIRST_ROWS);
  }, [dispatch, userId, scope, isWhole]);

  useEffect(() => void reload(), [reload]);
  useLibraryNews(refresh);
  useEffect(() => void dispatch(getResourcesCount({ userId, ...scope })), [dispatch, userId, scope]);

  // The rows of before stay until new ones are there, also when the service has gone away.
  if (stored.length > 0 || !(load.current.busy || (failed && !load.current.isHere))) shown.current = stored;
  return {
    rows: shown.current,
    /** How many snippets the query has; null before the first answer. */
    total,
    failed,
    /** Whether the rows are those of this computer's copy, since the service doesn't answer. */
    isHere: load.current.isHere,
    /** Whether the rows answer an earlier query, since those of this one are on their way. */
    isWaiting: () => load.current.busy && load.current.loaded === 0,
    /** Loads on when the row is not there yet; called again after each load. */
    reach: (index: number) => {
      if (
        (!failed || load.current.isHere) &&
        index >= stored.length &&
        total !== null &&
        load.current.loaded < total
      )
        void more();
    },
    refresh,
  };
};
