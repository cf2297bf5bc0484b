import { z } from 'zod';
import { accountRow, LIMITS } from '../accounts/accountRecord.ts';
import { requireConfirmed } from '../accounts/confirmAddress.ts';
import { deleteInvitations } from '../companies/deleteInvitations.ts';
import { announceAnswer, createInvitation } from '../companies/invitations.ts';
import { mailInvitation } from '../companies/mailInvitation.ts';
import { created, pageOf } from '../http/answer.ts';
import { countRows, type Listing, listRows } from '../http/listRows.ts';
import { pathId } from '../http/queryValues.ts';
import { emailAddress, readBody } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { type Route, type SignedInCall, user } from '../http/route.ts';
import { invalid, limitReached, notFound } from '../problem.ts';
import { withdrawAccess } from './membership.ts';
import { findLedTeam, findTeam } from './teamRoutes.ts';

interface MemberRow {
  id: number;
  email: string;
  status: string;
  account_id: number | null;
  full_name: string | null;
  team_id: number;
  created_at: string;
  updated_at: string;
}

const COLUMNS = 'i.*, a.id AS account_id, a.full_name AS full_name';
const MEMBERS = 'invitations i LEFT JOIN accounts a ON a.email = i.email';

const memberRecord = (row: MemberRow) => ({
  id: row.id,
  email: row.email,
  status: row.status,
  userDetails: row.full_name === null ? null : { full_name: row.full_name },
  ...recordTimes(row),
});

const listing = (call: SignedInCall): Listing => ({
  columns: COLUMNS,
  from: MEMBERS,
  id: 'i.id',
  where: [
    ['i.team_id = ?', findTeam(call, pathId(call.query.teamId)).id],
    ["i.status IN ('PENDING', 'ACCEPTED')"],
  ],
  search: ['i.email', 'a.full_name'],
  orderBy: { created_at: 'i.created_at', email: 'i.email' },
});

const listMembers = (call: SignedInCall) =>
  pageOf(listRows<MemberRow>(call.service.db, listing(call), call.query), memberRecord);

const countMembers = (call: SignedInCall) => countRows(call.service.db, listing(call));

const findMember = ({ service: { db } }: SignedInCall, id: number) => {
  const row = db.one<MemberRow>(
    `SELECT ${COLUMNS} FROM ${MEMBERS} WHERE i.id = ? AND i.team_id NOT NULL`,
    id,
  );
  if (!row) throw notFound('This member no longer exists.');
  return row;
};

/** Whoever is added must still accept. */
const addMember = async (call: SignedInCall) => {
  const { service, caller, body } = call;
  const { db } = service;
  const { email, teamId } = readBody(
    z.object({ email: emailAddress, teamId: z.coerce.number().int() }),
    body,
  );
  const team = findLedTeam(call, teamId);
  requireConfirmed(service, caller);
  if (email === accountRow(service, caller.accountId).email) throw invalid('You are in this team already.');
  if (
    team.company_id &&
    !db.value<number>(
      'SELECT count(*) FROM accounts WHERE email = ? AND company_id = ?',
      email,
      team.company_id,
    )
  )
    throw invalid('Only people of your company can join this team.');
  const limit = team.company_id ? LIMITS.companyMaxTeamMembers : LIMITS.maxTeamMembers;
  const held = countRows(db, {
    from: 'invitations',
    where: [["team_id = ? AND status IN ('PENDING', 'ACCEPTED')", teamId]],
  });
  if (held >= limit) throw limitReached(`A team has at most ${limit} members.`);
  const id = createInvitation(service, { email, teamId });
  await mailInvitation(call, id);
  return created(memberRecord(findMember(call, id)));
};

const removeMember = (call: SignedInCall) => {
  const { service, params } = call;
  const member = findMember(call, pathId(params.id));
  findLedTeam(call, member.team_id);
  service.db.transaction(() => {
    deleteInvitations(service, ['id = ?', member.id]);
    announceAnswer(service, { ...member, company_id: null });
    if (member.status !== 'ACCEPTED' || !member.account_id) return;
    const removed = [member.account_id];
    withdrawAccess(service, member.team_id, member.account_id);
    service.db.afterCommit(() =>
      service.events.toAccounts(removed, 'removed_team_user', { teamId: member.team_id }),
    );
  });
  return { id: member.id };
};

export const memberRoutes: Route[] = ['team-users', 'company-team-users'].flatMap((name) => [
  user(`GET /secured/${name}`, listMembers),
  user(`GET /secured/${name}-count`, countMembers),
  user(`POST /secured/${name}`, addMember),
  user(`DELETE /secured/${name}/:id`, removeMember),
]);
