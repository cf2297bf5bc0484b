import { z } from 'zod';
import { accountRow, LIMITS } from '../accounts/accountRecord.ts';
import { created, pageOf } from '../http/answer.ts';
import { type Condition, countRows, type Listing, listRows, oneOf } from '../http/listRows.ts';
import { commaList, pathId } from '../http/queryValues.ts';
import { emailAddress, readBody } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { type Route, type SignedInCall, user } from '../http/route.ts';
import { conflict, limitReached, notFound } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { announceMembership, grantAccess } from '../teams/membership.ts';
import { requireCompanyAdministrator } from './companyAccess.ts';
import { createInvitation, expireInvitations } from './invitations.ts';

interface InvitationRow {
  id: number;
  email: string;
  status: string;
  company_id: number | null;
  company_name: string | null;
  company_email: string | null;
  team_id: number | null;
  team_name: string | null;
  leader_email: string | null;
  created_at: string;
  updated_at: string;
}

const COLUMNS = `i.*, c.name AS company_name, c.email AS company_email, t.name AS team_name, l.email AS leader_email`;
const INVITATIONS = `invitations i LEFT JOIN companies c ON c.id = i.company_id
  LEFT JOIN teams t ON t.id = i.team_id LEFT JOIN accounts l ON l.id = t.user_id`;

/** A `companyId` makes the windows name the company, so an invitation into a team has none. */
const invitationRecord = (row: InvitationRow) => ({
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

const find = ({ db }: Service, id: number, whose: Condition): InvitationRow => {
  const [sql, ...values] = whose;
  const row = db.one<InvitationRow>(
    `SELECT ${COLUMNS} FROM ${INVITATIONS} WHERE i.id = ? AND ${sql}`,
    id,
    ...values,
  );
  if (!row) throw notFound('This invitation no longer exists.');
  return row;
};

const ownAddress = ({ service, caller }: SignedInCall) => accountRow(service, caller.accountId).email;

const listing = (call: SignedInCall): Listing => ({
  columns: COLUMNS,
  from: INVITATIONS,
  id: 'i.id',
  where: [
    call.query.companyId
      ? ['i.company_id = ?', requireCompanyAdministrator(call.service, call.caller)]
      : ['i.email = ?', ownAddress(call)],
    ...(call.query.status ? [oneOf('i.status', commaList(call.query.status))] : []),
  ],
  search: ['i.email'],
  orderBy: { created_at: 'i.created_at', email: 'i.email', status: 'i.status' },
});

const joinCompany = (service: Service, accountId: number, companyId: number) => {
  if (accountRow(service, accountId).company_id)
    throw conflict('You already belong to a company. Leave it first.');
  service.db.update('accounts', accountId, { company_id: companyId });
  announceMembership(service, [accountId], null);
};

const joinTeam = (service: Service, accountId: number, teamId: number) => {
  const ofCompany = service.db.value<number | null>('SELECT company_id FROM teams WHERE id = ?', teamId);
  if (ofCompany && accountRow(service, accountId).company_id !== ofCompany)
    throw conflict('Only people of the company can join this team.');
  const joined = countRows(service.db, {
    from: 'team_access JOIN teams t ON t.id = team_id',
    where: [['account_id = ? AND t.user_id <> ? AND t.company_id IS NULL', accountId, accountId]],
  });
  if (!ofCompany && joined >= LIMITS.maxSharedTeams)
    throw limitReached(`You can be in at most ${LIMITS.maxSharedTeams} teams of others.`);
  grantAccess(service, teamId, accountId);
};

export const invitationRoutes: Route[] = [
  user('GET /secured/invitations', (call) => {
    expireInvitations(call.service);
    return pageOf(listRows<InvitationRow>(call.service.db, listing(call), call.query), invitationRecord);
  }),

  user('POST /secured/invitations', ({ service, caller, body }) => {
    const companyId = requireCompanyAdministrator(service, caller);
    const { email } = readBody(z.object({ email: emailAddress }), body);
    if (
      service.db.value<number>(
        'SELECT count(*) FROM accounts WHERE email = ? AND company_id = ?',
        email,
        companyId,
      )
    )
      throw conflict('This person is already in your company.');
    // Somebody who left may be asked again.
    service.db.change(
      "DELETE FROM invitations WHERE email = ? AND company_id = ? AND status = 'ACCEPTED'",
      email,
      companyId,
    );
    const id = createInvitation(service, { email, companyId });
    return created(invitationRecord(find(service, id, ['true'])));
  }),

  user('DELETE /secured/invitations/:id', ({ service, caller, params }) => {
    const companyId = requireCompanyAdministrator(service, caller);
    const { id } = find(service, pathId(params.id), ['i.company_id = ?', companyId]);
    service.db.change('DELETE FROM invitations WHERE id = ?', id);
    return { id };
  }),

  user('POST /secured/accept-invitation/:id', (call) => {
    const { service, caller, params, body } = call;
    const { status } = readBody(z.object({ status: z.enum(['ACCEPTED', 'DECLINED']) }), body);
    expireInvitations(service);
    return service.db.transaction(() => {
      const row = find(service, pathId(params.id), ['i.email = ?', ownAddress(call)]);
      if (row.status !== 'PENDING') throw conflict('This invitation is no longer open.');
      if (status === 'ACCEPTED' && row.company_id) joinCompany(service, caller.accountId, row.company_id);
      if (status === 'ACCEPTED' && row.team_id) joinTeam(service, caller.accountId, row.team_id);
      service.db.update('invitations', row.id, { status, updated_at: timeText(service.now()) });
      return invitationRecord({ ...row, status });
    });
  }),
];
