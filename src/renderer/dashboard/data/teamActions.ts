/** The calls about teams: a user's own, those of others that were joined, and a company's. */
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { apiClient, type Changes, once, type Query, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { reportLatest } from '#renderer/foundation/reportWhile.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { AppAction } from '#renderer/foundation/slices/slice.ts';
import type { Id } from '#shared/records.ts';
import type { Team, TeamBody, TeamQuery } from './teamRecords.ts';
import type { TeamListPayload } from './teamsReducer.ts';

const TEAMS = '/secured/teams';
const COMPANY_TEAMS = '/secured/company-teams';
const SHARED_TEAMS = '/secured/shared-teams';

const list = (path: string) => (query: TeamQuery) => apiClient.get<Wrapped<Team[]>>(path, query as Query);
const count = (path: string) => (query: TeamQuery) =>
  apiClient.get<Wrapped<number>>(`${path}-count`, query as Query);
const one = (path: string) => (id: Id) => apiClient.get<Wrapped<Team>>(`${path}/${id}`);
const add = (path: string) => (body: TeamBody, key?: string) =>
  apiClient.post<Wrapped<Team>>(path, body, once(key));
const update = (path: string) => (body: Changes<TeamBody> & { teamId: Id }) =>
  apiClient.put<Wrapped<Team>>(`${path}/${body.teamId}`, body);
const remove = (path: string) => (id: Id) => apiClient.deleteMethod(`${path}/${id}`);

const asList = {
  payload: (reply: TeamListPayload['reply'], { infiniteScroll }: TeamQuery): TeamListPayload => ({
    reply,
    infiniteScroll: infiniteScroll === true,
  }),
};
/** A form must hear of a failure, to stay open; the page of a team, to tell one that is gone from a bad line. */
const toForm = { passOn: true } as const;

export const getTeams = serverAction('GET_TEAMS', list(TEAMS), asList);
export const getSharedTeams = serverAction('GET_TEAMS', list(SHARED_TEAMS), asList);
export const getTeamsCount = serverAction('GET_TEAMS_COUNT', count(TEAMS));
export const getSharedTeamsCount = serverAction('GET_TEAMS_COUNT', count(SHARED_TEAMS));
export const getSharedTeamsAvailable = serverAction(
  'GET_SHARED_TEAM_AVAILABLE',
  (query: { userId: Id | undefined }) => apiClient.get<Wrapped<boolean>>(`${SHARED_TEAMS}-available`, query),
  { payload: ({ data }) => ({ sharedTeamsAvailable: data.data }) },
);

export const getModalTeams = reportLatest(
  serverAction('GET_MODAL_TEAMS', (query: TeamQuery, { company }: { company?: boolean }) =>
    list(company ? COMPANY_TEAMS : TEAMS)(query),
  ),
);
export const getModalSharedTeams = reportLatest(serverAction('GET_MODAL_TEAMS', list(SHARED_TEAMS)));
export const resetModalTeams = (): AppAction => ({ type: actionTypes.RESET_MODAL_TEAMS_ERROR });

export const getTeam = serverAction('GET_TEAM', one(TEAMS), toForm);
export const addTeam = serverAction('POST_TEAM', add(TEAMS), toForm);
export const updateTeam = serverAction('PUT_TEAM', update(TEAMS), toForm);
export const deleteTeam = serverAction('DELETE_TEAM', remove(TEAMS));

export const getCompanyTeams = serverAction('GET_COMPANY_TEAMS', list(COMPANY_TEAMS), asList);
export const getCompanyTeamsCount = serverAction('GET_COMPANY_TEAMS_COUNT', count(COMPANY_TEAMS));
export const getCompanyTeam = serverAction('GET_COMPANY_TEAM', one(COMPANY_TEAMS), toForm);
export const addCompanyTeam = serverAction('POST_COMPANY_TEAM', add(COMPANY_TEAMS), toForm);
export const updateCompanyTeam = serverAction('PUT_COMPANY_TEAM', update(COMPANY_TEAMS), toForm);
export const deleteCompanyTeam = serverAction('DELETE_COMPANY_TEAM', remove(COMPANY_TEAMS));

/** The signed-in user leaves the team. */
export const removeUserFromTeam = serverAction('EXIT_TEAM', (teamId: Id) =>
  apiClient.post(`/secured/exit-team/${teamId}`),
);

export const resetTeams = (): AppAction => ({ type: actionTypes.RESET_TEAMS });
/** Any two calls differ, so that whoever watches the stamp loads anew. */
export const refreshSharedTeams = (): AppAction => ({
  type: actionTypes.REFRESH_SHARED_TEAMS,
  payload: new Date(),
});
export const refreshSharedResources = (): AppAction => ({
  type: actionTypes.REFRESH_SHARED_RESOURCES,
  payload: new Date(),
});
