import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type { CompanyUser, Invitation } from './companyRecords.ts';

type Body<Row> = Wrapped<Row[]> | never[];
/** A number as the service's header tells it. */
type Total = string | number;

export interface CompanyState {
  companyUsers: Body<CompanyUser>;
  companyUsersLoader: boolean;
  totalCompanyUsers: Total;
  companyUsersCount: number;
  companyUsersCountLoader: boolean;
  companyUserDetails: Partial<Wrapped<CompanyUser>>;
  companyUserDetailsLoader: boolean;
  /** The invitations that the company has sent. */
  invitations: Body<Invitation>;
  invitationsLoader: boolean;
  totalInvitations: Total;
}

const initial: CompanyState = {
  companyUsers: [],
  companyUsersLoader: false,
  totalCompanyUsers: 0,
  companyUsersCount: 0,
  companyUsersCountLoader: false,
  companyUserDetails: {},
  companyUserDetailsLoader: false,
  invitations: [],
  invitationsLoader: false,
  totalInvitations: 0,
};

const request = requestCases<CompanyState>();
const totalOf = ({ headers }: Pick<Reply, 'headers'>): Total => headers?.['x-total-count'] ?? 0;

export const companyReducer = slice(initial, {
  ...request('GET_COMPANY_USERS', 'companyUsersLoader', (_, reply: Reply<Wrapped<CompanyUser[]>>) => ({
    companyUsers: reply.data,
    totalCompanyUsers: totalOf(reply),
  })),
  ...request('GET_COMPANY_USERS_COUNT', 'companyUsersCountLoader', (_, reply: Reply<Wrapped<number>>) => ({
    companyUsersCount: reply.data.data,
  })),
  ...request('GET_A_COMPANY_USER', 'companyUserDetailsLoader', (_, reply: Reply<Wrapped<CompanyUser>>) => ({
    companyUserDetails: reply.data,
  })),
  ...request('GET_COMPANY_INVITATIONS', 'invitationsLoader', (_, reply: Reply<Wrapped<Invitation[]>>) => ({
    invitations: reply.data,
    totalInvitations: totalOf(reply),
  })),
});
