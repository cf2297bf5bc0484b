import { accountRow } from '../accounts/accountRecord.ts';
import { isConfirmed } from '../accounts/confirmAddress.ts';
import type { Condition } from '../http/listRows.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { notFound } from '../problem.ts';
import type { Service } from '../service.ts';

export interface InvitationRow {
  id: number;
  email: string;
  status: string;
  company_id: number | null;
  company_name: string | null;
  company_email: string | null;
  team_id: number | null;
  team_name: string | null;
  /** Of the company whose team it is. */
  team_company_id: number | null;
  leader_email: string | null;
  created_at: string;
  updated_at: string;
}

export const INVITATION_COLUMNS = `i.*, c.name AS company_name, c.email AS company_email, t.name AS team_name,
  t.company_id AS team_company_id, l.email AS leader_email`;
export const INVITATIONS = `invitations i LEFT JOIN companies c ON c.id = i.company_id
  LEFT JOIN teams t ON t.id = i.team_id LEFT JOIN accounts l ON l.id = t.user_id`;

/** A `companyId` makes the windows name the company, so an invitation into a team has none. */
export const invitationRecord = (row: InvitationRow) => ({
  id: row.id,
  email: row.email,
  status: row.status,
  ...(row.company_id
    ? {
        type: 'COMPANY',
        companyId: row.company_id,
        company: { name: row.company_name, email: row.company_email },
      }
    : { type: 'TEAM', team: { name: row.team_name, email: row.leader_email } }),
  ...recordTimes(row),
});

/**
 * What an account may answer. Whoever only claims an address must not see who invites its owner: until it is confirmed
 * there are only the teams of the company that the account belongs to.
 */
export const sentTo = (service: Service, accountId: number): Condition => {
  const { email, company_id } = accountRow(service, accountId);
  return isConfirmed(service, accountId)
    ? ['i.email = ?', email]
    : ['i.email = ? AND t.company_id = ?', email, company_id];
};

export const findInvitation = ({ db }: Service, id: number, whose: Condition): InvitationRow => {
  const [sql, ...values] = whose;
  const row = db.one<InvitationRow>(
    `SELECT ${INVITATION_COLUMNS} FROM ${INVITATIONS} WHERE i.id = ? AND ${sql}`,
    id,
    ...values,
  );
  if (!row) throw notFound('This invitation no longer exists.');
  return row;
};
