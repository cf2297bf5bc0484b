/** The calls about the members of one team; `company` says of which kind it is. */
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { apiClient, type Query, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { reportWhile } from '#renderer/foundation/reportWhile.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { AppAction } from '#renderer/foundation/slices/slice.ts';
import type { Id } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import type { TeamUser, TeamUserQuery } from './teamRecords.ts';

const at = (company: boolean | undefined) =>
  company ? '/secured/company-team-users' : '/secured/team-users';

interface NewTeamUser {
  email: string;
  teamId: Id;
  teamLeaderId: Id | undefined;
  companyId?: Id | undefined;
  companyTeamId?: Id;
}

const lists = requestToken();
/** A page that was asked for before the reset belongs to another list. */
let isCurrentList = lists.next();

const readPage = serverAction('GET_TEAM_USERS', (query: TeamUserQuery, company?: boolean) =>
  apiClient.get<Wrapped<TeamUser[]>>(at(company), { ...query } as Query),
);
export const getTeamUsersData = (query: TeamUserQuery, company?: boolean) =>
  reportWhile(isCurrentList, readPage(query, company));
export const resetTeamUsers = (): AppAction => {
  isCurrentList = lists.next();
  return { type: actionTypes.RESET_TEAM_USERS };
};

export const getTeamUsersCount = serverAction(
  'GET_TEAM_USERS_COUNT',
  (query: Pick<TeamUserQuery, 'teamId' | 'companyId'>, company?: boolean) =>
    apiClient.get<Wrapped<number>>(`${at(company)}-count`, { ...query }),
);
export const addTeamUser = serverAction(
  'POST_TEAM_USER',
  (body: NewTeamUser, company?: boolean) => apiClient.post<Wrapped<TeamUser>>(at(company), body),
  { passOn: true },
);

const remove =
  (company: boolean) =>
  (id: Id, teamId: Id | null, force = true) =>
    apiClient.deleteMethod(
      `${at(company)}/${id}`,
      force ? { params: { force, ...(teamId && { teamId }) } } : {},
    );
export const deleteTeamUser = serverAction('DELETE_TEAM_USER', remove(false));
export const deleteCompanyTeamUser = serverAction('DELETE_TEAM_USER', remove(true));
