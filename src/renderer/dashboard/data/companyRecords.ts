import type { TableQuery } from '#renderer/ui/table/tableQuery.ts';
import type { Id } from '#shared/records.ts';

export interface CompanyUser {
  id: number;
  email: string;
  fullName: string | null;
  createdAt: string;
  /** The company whose administrator made the account. */
  createdFromCompanyId: number | null;
}

export interface Invitation {
  id: number;
  type: 'COMPANY' | 'TEAM';
  email: string;
  status: 'PENDING' | 'ACCEPTED' | 'DECLINED' | 'EXPIRED';
  companyId?: number;
  company?: { name: string | null; email: string | null };
  /** The address is the leader's. */
  team?: { name: string | null; email: string | null };
  createdAt: string;
}

/** A page of -1 rows has them all. */
export interface CompanyListQuery extends Partial<TableQuery> {
  userId?: Id | undefined;
  companyId?: Id | undefined;
  /** Leaves out the members of this team. */
  excludeTeamId?: Id;
}

export interface InvitationQuery extends CompanyListQuery {
  /** One, or several with commas between them. */
  status?: string;
  type?: Invitation['type'];
}

export interface NewCompanyUser {
  email: string;
  password: string;
  confirmPassword: string;
  fullName: string;
  companyId?: Id | undefined;
}
