import { accountRow, rolesOf } from '../accounts/accountRecord.ts';
import { changeAccount } from '../accounts/changeAccount.ts';
import { announce } from '../events/announce.ts';
import type { Service } from '../service.ts';
import { announceMembership, deleteTeam, withdrawAccess } from '../teams/membership.ts';
import { announcePeople, peopleOf } from './companyRecord.ts';
import { deleteInvitations } from './deleteInvitations.ts';

const teamsOf = ({ db }: Service, companyId: number): number[] =>
  db.all<{ id: number }>('SELECT id FROM teams WHERE company_id = ?', companyId).map(({ id }) => id);

/** The account stays; the company's teams are closed to it. */
export const leaveCompany = (service: Service, accountId: number, companyId: number): void =>
  service.db.transaction(() => {
    service.db.change(
      `DELETE FROM invitations WHERE email = (SELECT email FROM accounts WHERE id = ?)
        AND (company_id = ? OR team_id IN (SELECT id FROM teams WHERE company_id = ?))`,
      accountId,
      companyId,
      companyId,
    );
    for (const teamId of teamsOf(service, companyId)) withdrawAccess(service, teamId, accountId);
    changeAccount(service, accountId, { company_id: null });
    announceMembership(service, [accountId], null);
    announcePeople(service, companyId);
  });

/** Its teams and their snippets go with it, the accounts of its people stay. */
export const deleteCompany = (service: Service, companyId: number, deletedBy: number): void => {
  const { db, events } = service;
  db.transaction(() => {
    const people = peopleOf(service, companyId);
    for (const teamId of teamsOf(service, companyId)) deleteTeam(service, teamId);
    for (const id of people) {
      const roles = rolesOf(accountRow(service, id)).filter((role) => role !== 'ROLE_COMPANY_ADMIN');
      db.update('accounts', id, { roles: JSON.stringify(roles) });
    }
    deleteInvitations(service, ['company_id = ?', companyId]);
    db.change('DELETE FROM companies WHERE id = ?', companyId);
    announce(service, 'account_updated', people);
    announceMembership(service, people, null);
    db.afterCommit(() =>
      events.toAccounts(
        people.filter((id) => id !== deletedBy),
        'company_deleted',
      ),
    );
  });
};
