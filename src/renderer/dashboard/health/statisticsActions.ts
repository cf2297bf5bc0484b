import type { Id } from '#shared/records.ts';
import { apiClient, type Wrapped } from '../../foundation/apiClient.ts';
import { serverAction } from '../../foundation/serverAction.ts';
import type { UserStatistics } from './statisticsReducer.ts';

export const getStatisticsData = serverAction('GET_STATISTICS', (userId: Id) =>
  apiClient.get<Wrapped<UserStatistics | null>>(`/secured/statistics/${userId}`),
);
