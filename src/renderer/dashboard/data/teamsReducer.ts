import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type { Team } from './teamRecords.ts';

/** The rows of all pages loaded so far, or the whole answer of one page. */
type TeamList = Team[] | Wrapped<Team[]>;
/** A number as the service's header tells it. */
type Total = string | number;

export interface TeamsState {
  /** The last list: the user's own teams, or those that others share. */
  teams: TeamList;
  teamsLoader: boolean;
  totalTeams: Total;
  /** The teams from which a form lets the user choose. */
  modalTeams: TeamList;
  modalTeamsLoader: boolean;
  modalTotalTeams: Total;
  teamsCount: number;
  teamsCountLoader: boolean;
  companyTeams: TeamList;
  companyTeamsLoader: boolean;
  companyTeamsCount: number;
  companyTeamsCountLoader: boolean;
  sharedTeamsAvailable: boolean;
  sharedTeamsAvailableLoader: boolean;
  refreshTeams: Date | null;
  refreshSharedResources: Date | null;
}

const initial: TeamsState = {
  teams: [],
  teamsLoader: false,
  totalTeams: 0,
  modalTeams: [],
  modalTeamsLoader: false,
  modalTotalTeams: 0,
  teamsCount: 0,
  teamsCountLoader: false,
  companyTeams: [],
  companyTeamsLoader: false,
  companyTeamsCount: 0,
  companyTeamsCountLoader: false,
  sharedTeamsAvailable: false,
  sharedTeamsAvailableLoader: false,
  refreshTeams: null,
  refreshSharedResources: null,
};

export interface TeamListPayload {
  reply: Reply<Wrapped<Team[]>>;
  infiniteScroll: boolean;
}
type CountReply = Reply<Wrapped<number>>;

export const teamsOf = (list: TeamList): Team[] => (Array.isArray(list) ? list : (list.data ?? []));

const totalOf = ({ headers }: Pick<Reply, 'headers'>): Total => headers?.['x-total-count'] ?? 0;

/** A page that comes after one that stood for itself begins a new list. */
const listAfter = (held: TeamList, { reply, infiniteScroll }: TeamListPayload): TeamList => {
  if (!infiniteScroll) return reply.data ?? [];
  const rows = reply.data?.data;
  return [...(Array.isArray(held) ? held : []), ...(Array.isArray(rows) ? rows : [])];
};

const request = requestCases<TeamsState>();

export const teamsReducer = slice(initial, {
  ...request('GET_TEAMS', 'teamsLoader', ({ teams }, payload: TeamListPayload) => ({
    teams: listAfter(teams, payload),
    totalTeams: totalOf(payload.reply),
  })),
  ...request('GET_COMPANY_TEAMS', 'companyTeamsLoader', ({ companyTeams }, payload: TeamListPayload) => ({
    companyTeams: listAfter(companyTeams, payload),
    totalTeams: totalOf(payload.reply),
  })),
  ...request('GET_MODAL_TEAMS', 'modalTeamsLoader', (_, reply: TeamListPayload['reply']) => ({
    modalTeams: reply.data,
    modalTotalTeams: totalOf(reply),
  })),
  RESET_MODAL_TEAMS_ERROR: (state) => ({ ...state, modalTeams: [], modalTeamsLoader: false }),
  ...request('GET_TEAMS_COUNT', 'teamsCountLoader', (_, reply: CountReply) => ({
    teamsCount: reply.data.data,
  })),
  ...request('GET_COMPANY_TEAMS_COUNT', 'companyTeamsCountLoader', (_, reply: CountReply) => ({
    companyTeamsCount: reply.data.data,
  })),
  ...request(
    'GET_SHARED_TEAM_AVAILABLE',
    'sharedTeamsAvailableLoader',
    (_, { sharedTeamsAvailable }: Pick<TeamsState, 'sharedTeamsAvailable'>) => ({ sharedTeamsAvailable }),
  ),
  RESET_TEAMS: (state) => ({ ...state, teams: [], companyTeams: [], totalTeams: 0 }),
  REFRESH_SHARED_TEAMS: (state, refreshTeams: Date) => ({ ...state, refreshTeams }),
  REFRESH_SHARED_RESOURCES: (state, refreshSharedResources: Date) => ({ ...state, refreshSharedResources }),
});
