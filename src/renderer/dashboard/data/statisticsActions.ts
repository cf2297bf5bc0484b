import type { Id } from '#shared/records.ts';
import { apiClient, type Wrapped } from '../../foundation/apiClient.ts';
import { serverAction } from '../../foundation/serverAction.ts';
import type { AppThunk } from '../../foundation/store.ts';
import { realExpansions, statisticsOf, type UserStatistics } from './statisticsReducer.ts';
import type { DashboardState } from './stores.ts';

export const getStatisticsData = serverAction('GET_STATISTICS', (userId: Id) =>
  apiClient.get<Wrapped<UserStatistics | null>>(`/secured/statistics/${userId}`),
);

/** After that many expansions nothing depends on their number any more. */
const FIRST_EXPANSIONS = 20;

/** The first ones decide which hints and cards a user still needs: each is read again. */
export const countFirstExpansions = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { statisticsReducer, usersReducer } = getState() as DashboardState;
  const id = usersReducer.user?.id;
  const counted = statisticsOf(statisticsReducer, id);
  if (id && counted && realExpansions(counted) < FIRST_EXPANSIONS) await dispatch(getStatisticsData(id));
};
