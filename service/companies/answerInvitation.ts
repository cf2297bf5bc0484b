import { accountRow, LIMITS } from '../accounts/accountRecord.ts';
import { changeAccount } from '../accounts/changeAccount.ts';
import { countRows } from '../http/listRows.ts';
import { conflict, limitReached } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { announceMembership, grantAccess } from '../teams/membership.ts';
import { findInvitation, type InvitationRow, sentTo } from './invitationRecord.ts';
import { announceAnswer, expireInvitations } from './invitations.ts';

const joinCompany = (service: Service, accountId: number, companyId: number) => {
  if (accountRow(service, accountId).company_id)
    throw conflict('You already belong to a company. Leave it first.');
  changeAccount(service, accountId, { company_id: companyId });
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

interface Reply {
  accountId: number;
  id: number;
  status: 'ACCEPTED' | 'DECLINED';
}

/** Only the account with the invited address can answer. */
export const answerInvitation = (service: Service, { accountId, id, status }: Reply): InvitationRow => {
  expireInvitations(service);
  return service.db.transaction(() => {
    const row = findInvitation(service, id, sentTo(service, accountId));
    // The same answer comes again when the reply to the first one got lost.
    if (row.status === status) return row;
    if (row.status !== 'PENDING') throw conflict('This invitation is no longer open.');
    if (status === 'ACCEPTED' && row.company_id) joinCompany(service, accountId, row.company_id);
    if (status === 'ACCEPTED' && row.team_id) joinTeam(service, accountId, row.team_id);
    service.db.update('invitations', row.id, { status, updated_at: timeText(service.now()) });
    announceAnswer(service, row);
    return { ...row, status };
  });
};
