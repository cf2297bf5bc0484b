/** How often the user's snippets have expanded, as the service counts it. */
import type { Id } from '#shared/records.ts';
import type { Reply, Wrapped } from '../../foundation/apiClient.ts';
import { slice } from '../../foundation/slices/slice.ts';

export interface UserStatistics {
  id: Id;
  user_id: Id;
  resources_success: number;
  /** Expansions in the tutorial, which are among the successful ones. */
  demo_expansions?: number;
  resources_error: number;
  resources_count: number;
  createdAt?: string;
  updatedAt?: string;
}

interface StatisticsState {
  statistics: Partial<UserStatistics> | null | undefined;
  statisticsLoader: boolean;
}

const initial: StatisticsState = { statistics: {}, statisticsLoader: false };

/** Another account's numbers may still be there. */
export const statisticsOf = (
  { statistics }: StatisticsState,
  userId: Id | undefined,
): UserStatistics | undefined => {
  const isLoaded = statistics?.resources_success !== undefined;
  return isLoaded && String(statistics?.user_id) === String(userId)
    ? (statistics as UserStatistics)
    : undefined;
};

/** Successful expansions without those in the tutorial. */
export const realExpansions = (statistics: UserStatistics | undefined): number => {
  const { resources_success: all = 0, demo_expansions: demo = 0 } = statistics ?? {};
  return Math.max(0, all - demo);
};

export const statisticsReducer = slice(initial, {
  GET_STATISTICS_REQUEST: (state, { loading }: { loading: boolean }) => ({
    ...state,
    statisticsLoader: loading,
  }),
  GET_STATISTICS_SUCCESS: (state, reply: Reply<Wrapped<UserStatistics | null>>) => ({
    ...state,
    statistics: reply.data?.data,
    statisticsLoader: false,
  }),
  GET_STATISTICS_ERROR: (state) => ({ ...state, statisticsLoader: false }),
});
