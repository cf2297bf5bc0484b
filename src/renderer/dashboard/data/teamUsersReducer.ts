import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type { TeamUser } from './teamRecords.ts';

export interface TeamUsersState {
  /** The members of all pages loaded since the last reset. */
  teamUsers: TeamUser[];
  loading: boolean;
  /** The number as the service's header tells it; null after a reset. */
  totalTeamUsers: string | number | null;
  teamUsersCount: number;
  teamUsersCountLoader: boolean;
  deleteLoader: boolean;
}

const initial: TeamUsersState = {
  teamUsers: [],
  loading: false,
  totalTeamUsers: 0,
  teamUsersCount: 0,
  teamUsersCountLoader: true,
  deleteLoader: false,
};

const request = requestCases<TeamUsersState>();

export const teamUsersReducer = slice(initial, {
  ...request('GET_TEAM_USERS', 'loading', ({ teamUsers }, reply: Reply<Wrapped<TeamUser[]>>) => ({
    teamUsers: Array.isArray(reply.data?.data) ? [...teamUsers, ...reply.data.data] : teamUsers,
    totalTeamUsers: reply.headers?.['x-total-count'] ?? 0,
  })),
  RESET_TEAM_USERS: (state) => ({ ...state, teamUsers: [], totalTeamUsers: null, loading: false }),
  ...request('GET_TEAM_USERS_COUNT', 'teamUsersCountLoader', (_, reply: Reply<Wrapped<number>>) => ({
    teamUsersCount: reply.data.data,
  })),
  ...request('DELETE_TEAM_USER', 'deleteLoader'),
});
