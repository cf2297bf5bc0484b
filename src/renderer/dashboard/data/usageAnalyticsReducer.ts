import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type { Id } from '#shared/records.ts';
import { type ListMode, mergeUsageRows, type UsageRow } from './usageRows.ts';

export interface UsageStats {
  session_count?: number;
  total_speech_credits?: number;
  total_ai_credits?: number;
}

interface Pagination {
  total?: number;
  page?: number;
  pageSize?: number;
  hasMore?: boolean;
  keyset?: boolean;
}

export interface UsageState {
  loader: boolean;
  statsLoader: boolean;
  data: UsageRow[];
  stats: UsageStats[];
  totalCount: number | string;
  pagination: Pagination;
  /** Counts the lists: what was asked for an earlier one comes too late. */
  generation: number;
  /** The service finds the next page by the last row, not by a number. */
  keyset: boolean;
  hasMore: boolean;
  error: boolean;
}

const noPages: Pagination = { total: 0, page: 1, pageSize: 20, hasMore: false };

const initial: UsageState = {
  loader: false,
  statsLoader: false,
  data: [],
  stats: [],
  totalCount: 0,
  pagination: noPages,
  generation: 0,
  keyset: false,
  hasMore: false,
  error: false,
};

export interface ListPayload {
  loader: boolean;
  reset?: boolean | undefined;
  generation?: number | undefined;
  mode?: ListMode | undefined;
  sortOrder?: string | null | undefined;
}
interface PagePayload extends ListPayload {
  data: UsageRow[];
  pagination: Pagination;
  totalCount: number | string;
}

const isStale = (state: UsageState, { generation }: ListPayload) =>
  generation !== undefined && generation !== state.generation;
const modeOf = ({ mode, reset }: ListPayload): ListMode => mode ?? (reset ? 'reset' : 'append');

/** A refresh in the background is neither seen loading nor failing. */
const progress =
  (error: boolean) =>
  (state: UsageState, payload: ListPayload): UsageState =>
    isStale(state, payload) || modeOf(payload) === 'merge'
      ? state
      : { ...state, loader: payload.loader, error };

const takePage = (state: UsageState, payload: PagePayload): UsageState => {
  if (isStale(state, payload)) return state;
  const { pagination, sortOrder, loader } = payload;
  const mode = modeOf(payload);
  const data = mergeUsageRows(state.data, payload.data, { mode, sortOrder: sortOrder ?? 'DESC' });
  const totalCount = payload.totalCount || state.totalCount;
  if (mode === 'merge' && state.data.length) {
    const hasMore = state.hasMore || Number(payload.totalCount) > data.length;
    return { ...state, data, totalCount, hasMore };
  }
  return {
    ...state,
    data,
    totalCount,
    loader: mode === 'merge' ? state.loader : loader,
    pagination,
    keyset: pagination.keyset === true,
    hasMore: pagination.hasMore === true,
    error: false,
  };
};

const cases = requestCases<UsageState>();

export const usageAnalyticsReducer = slice(initial, {
  GET_USER_USAGE_REQUEST: progress(false),
  GET_USER_USAGE_SUCCESS: takePage,
  GET_USER_USAGE_ERROR: progress(true),
  ...cases('GET_USER_STATS', 'statsLoader', (_, { stats }: { stats: UsageStats[] }) => ({ stats })),
  ...cases('DELETE_USER_USAGE', 'loader', (state, { deletedId }: { deletedId: Id }) => ({
    data: state.data.filter(({ id }) => id !== deletedId),
    totalCount: Math.max(0, Number(state.totalCount) - 1),
  })),
  CLEAR_USAGE_DATA: (state, { generation }: { generation?: number }) => ({
    ...state,
    data: [],
    pagination: noPages,
    generation: generation ?? state.generation,
    keyset: false,
    hasMore: false,
    error: false,
  }),
});
