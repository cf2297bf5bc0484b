/** The calls with which a company's people are run. Without an answer of the service they give nothing. */
import { apiClient, type Query, type Reply, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import type { Id } from '#shared/records.ts';
import type {
  CompanyListQuery,
  CompanyUser,
  Invitation,
  InvitationQuery,
  NewCompanyUser,
} from './companyRecords.ts';

const USERS = '/secured/company-users';
const INVITATIONS = '/secured/invitations';

/** Without an id there is nobody to act on, and no request. */
const needsId =
  <Args extends unknown[], Answer>(
    missing: string,
    call: (id: Id, ...rest: Args) => AppThunk<Promise<Reply<Answer> | undefined>>,
  ) =>
  (id: Id | null | undefined, ...rest: Args): AppThunk<Promise<Reply<Answer> | undefined>> =>
  async (dispatch) => {
    if (id) return dispatch(call(id, ...rest));
    console.warn(missing);
    return undefined;
  };
const NO_USER = 'No user id';

export const getCompanyUsers = serverAction('GET_COMPANY_USERS', (query: CompanyListQuery) =>
  apiClient.get<Wrapped<CompanyUser[]>>(USERS, { ...query } as Query),
);
export const getCompanyUsersCount = serverAction(
  'GET_COMPANY_USERS_COUNT',
  (query: { companyId: Id | undefined }) => apiClient.get<Wrapped<number>>(`${USERS}-count`, query),
);
export const getCompanyUser = needsId(
  NO_USER,
  serverAction('GET_A_COMPANY_USER', (id: Id) => apiClient.get<Wrapped<CompanyUser>>(`${USERS}/${id}`)),
);
export const addCompanyUser = serverAction('POST_COMPANY_USER', (body: NewCompanyUser) =>
  apiClient.post<Wrapped<CompanyUser>>(USERS, body),
);
export const updateCompanyUser = serverAction('PUT_COMPANY_USER', (user: CompanyUser) =>
  apiClient.put<Wrapped<CompanyUser>>(`${USERS}/${user.id}`, user),
);
export const updateCompanyUserProperty = needsId(
  NO_USER,
  serverAction('PUT_COMPANY_USER_PROPERTY', (id: Id, body: Partial<CompanyUser>) =>
    apiClient.put<Wrapped<CompanyUser>>(`/secured/update-company-user-property/${id}`, body),
  ),
);
/** Deletes the account. */
export const deleteCompanyUser = serverAction('DELETE_COMPANY_USER', (id: Id, force = false) =>
  apiClient.deleteMethod(`${USERS}/${id}`, force ? { params: { force } } : {}),
);
/** The account stays, without the company. */
export const removeUserFromCompany = needsId(
  NO_USER,
  serverAction('POST_REMOVE_USER_FROM_COMPANY', (id: Id, body: { companyId: Id }) =>
    apiClient.post(`/secured/remove-user-from-company/${id}`, body),
  ),
);
/** Its administrator can't leave a company, only delete it. */
export const exitCompany = needsId(
  'No company id',
  serverAction('EXIT_COMPANY', (companyId: Id, body: { userId: Id | undefined; deletesCompany?: true }) =>
    apiClient.post(`/secured/exit-company/${companyId}`, body),
  ),
);

export const getCompanyInvitations = serverAction('GET_COMPANY_INVITATIONS', (query: InvitationQuery) =>
  apiClient.get<Wrapped<Invitation[]>>(INVITATIONS, { ...query } as Query),
);
export const createInvitation = serverAction(
  'POST_INVITATION',
  (body: { email: string; companyId: Id | undefined; type: 'COMPANY' }) =>
    apiClient.post<Wrapped<Invitation>>(INVITATIONS, body),
);
export const deleteInvitation = serverAction('DELETE_INVITATION', (id: Id) =>
  apiClient.deleteMethod(`${INVITATIONS}/${id}`),
);
