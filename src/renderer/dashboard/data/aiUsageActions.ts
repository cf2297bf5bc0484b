/** What the user's AI runs have cost, as the service has noted it. */
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { apiClient, type Reply, type Wrapped } from '#renderer/foundation/apiClient.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import type { Id } from '#shared/records.ts';
import type { UsageState, UsageStats } from './usageAnalyticsReducer.ts';
import type { ListMode, SortOrder, UsageRow } from './usageRows.ts';

export interface UsageFilter {
  feature?: string | null;
  status?: string | null;
  startDate?: string | null;
  endDate?: string | null;
}

interface UsageQuery extends UsageFilter {
  page?: number;
  pageSize?: number;
  sortOrder?: SortOrder | null;
  reset?: boolean;
  cursor?: string | null;
  /** The generation of the list that the page is for. */
  generation?: number;
  mode?: ListMode;
}

interface UsageBody extends Wrapped<UsageRow[] | undefined> {
  pagination?: UsageState['pagination'];
}

/** The query without what isn't chosen. */
const given = (query: object) => Object.fromEntries(Object.entries(query).filter(([, value]) => value));

/** Null: it could not be read. */
export const getUserUsage =
  ({
    page = 1,
    pageSize = 20,
    reset = false,
    generation,
    mode = reset ? 'reset' : 'append',
    ...query
  }: UsageQuery): AppThunk<Promise<Reply<UsageBody> | null>> =>
  async (dispatch) => {
    const { feature, status, startDate, endDate, sortOrder, cursor } = query;
    const list = { reset, generation, mode, sortOrder };
    dispatch({ type: actionTypes.GET_USER_USAGE_REQUEST, payload: { loader: true, ...list } });
    try {
      const reply = await apiClient.get<UsageBody>('/secured/ai-usage/my-usage', {
        page,
        pageSize,
        ...given({ feature, status, startDate, endDate, sortOrder, cursor }),
      });
      const payload = {
        loader: false,
        data: reply.data.data ?? [],
        pagination: reply.data.pagination ?? {},
        totalCount: reply.headers['x-total-count'] ?? 0,
        ...list,
      };
      dispatch({ type: actionTypes.GET_USER_USAGE_SUCCESS, payload });
      return reply;
    } catch {
      dispatch({ type: actionTypes.GET_USER_USAGE_ERROR, payload: { loader: false, ...list } });
      return null;
    }
  };

export const getUserStats =
  ({
    feature,
    status,
    startDate,
    endDate,
  }: UsageFilter): AppThunk<Promise<Wrapped<UsageStats[] | undefined> | null>> =>
  async (dispatch) => {
    dispatch({ type: actionTypes.GET_USER_STATS_REQUEST, payload: { statsLoader: true } });
    try {
      const { data } = await apiClient.get<Wrapped<UsageStats[] | undefined>>(
        '/secured/ai-usage/my-stats',
        given({ feature, status, startDate, endDate }),
      );
      const payload = { statsLoader: false, stats: data.data ?? [] };
      dispatch({ type: actionTypes.GET_USER_STATS_SUCCESS, payload });
      return data;
    } catch {
      dispatch({ type: actionTypes.GET_USER_STATS_ERROR, payload: { statsLoader: false } });
      return null;
    }
  };

/** The caller hears of a failure. */
export const deleteUserUsage =
  (id: Id): AppThunk<Promise<{ success?: boolean }>> =>
  async (dispatch) => {
    dispatch({ type: actionTypes.DELETE_USER_USAGE_REQUEST, payload: { loader: true } });
    try {
      const { data } = await apiClient.deleteMethod<{ success?: boolean }>(
        `/secured/ai-usage/my-usage/${id}`,
      );
      dispatch({ type: actionTypes.DELETE_USER_USAGE_SUCCESS, payload: { loader: false, deletedId: id } });
      return data;
    } catch (error) {
      dispatch({ type: actionTypes.DELETE_USER_USAGE_ERROR, payload: { loader: false } });
      throw error;
    }
  };

export const clearUsageData = (generation: number) => ({
  type: actionTypes.CLEAR_USAGE_DATA,
  payload: { generation },
});
