import type { TableQuery } from '#renderer/ui/table/tableQuery.ts';
import type { Id } from '#shared/records.ts';

export interface Team {
  id: number;
  name: string;
  type: 'TEAM' | 'COMPANY';
  /** The leader's address. */
  email: string;
  user_id: number;
  companyId: number | null;
  /** How many snippets it holds. */
  teamResources: number;
  createdAt: string;
  updatedAt?: string;
  /** The leader: the one with a single personal team, the other with a company's. */
  User?: { full_name: string | null };
  leaderFullName?: string | null;
}

export interface TeamUser {
  /** The id of the membership, not of the user. */
  id: number;
  email: string;
  /** "PENDING" until the person accepts. */
  status: string;
  userDetails: { full_name: string | null } | null;
}

/** A page of -1 rows has them all. */
export interface TeamQuery extends Partial<TableQuery> {
  userId?: Id | undefined;
  companyId?: Id | undefined;
  type?: Team['type'];
  /** The rows are added to those that are there. */
  infiniteScroll?: boolean;
}

export interface TeamBody {
  name: string;
  email: string | undefined;
  user_id: Id | undefined;
  type: Team['type'];
  companyId?: Id | undefined;
}

export interface TeamUserQuery extends Omit<TeamQuery, 'type' | 'userId'> {
  teamId: Id;
}
