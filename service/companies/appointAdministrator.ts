import { accountRow, type Role, rolesOf } from '../accounts/accountRecord.ts';
import { changeAccount } from '../accounts/changeAccount.ts';
import { conflict } from '../problem.ts';
import type { Service } from '../service.ts';
import { announceMembership, grantAccess, withdrawAccess } from '../teams/membership.ts';

const setRole = (service: Service, accountId: number, change: (roles: Role[]) => Role[]) =>
  changeAccount(service, accountId, {
    roles: JSON.stringify(change(rolesOf(accountRow(service, accountId)))),
  });

/** A company has one administrator, who is one of its people and sees all of its teams. */
export const appointAdministrator = (service: Service, companyId: number, accountId: number): void =>
  service.db.transaction(() => {
    const { db } = service;
    const { company_id, email } = accountRow(service, accountId);
    if (company_id && company_id !== companyId) throw conflict('This person belongs to another company.');
    const teams = db.all<{ id: number }>('SELECT id FROM teams WHERE company_id = ?', companyId);
    for (const { id } of db.all<{ id: number }>(
      "SELECT id FROM accounts WHERE company_id = ? AND roles LIKE '%ROLE_COMPANY_ADMIN%'",
      companyId,
    )) {
      setRole(service, id, (roles) => roles.filter((role) => role !== 'ROLE_COMPANY_ADMIN'));
      announceMembership(service, [id], null);
      if (id !== accountId) for (const team of teams) withdrawAccess(service, team.id, id);
    }
    changeAccount(service, accountId, { company_id: companyId });
    db.update('companies', companyId, { company_admin_user_id: accountId });
    setRole(service, accountId, (roles) => [...roles, 'ROLE_COMPANY_ADMIN']);
    // The teams must not go when the account of the former administrator goes.
    db.change('UPDATE teams SET user_id = ? WHERE company_id = ?', accountId, companyId);
    for (const { id } of teams) {
      // Whoever runs a team is none of its members.
      db.change('DELETE FROM invitations WHERE team_id = ? AND email = ?', id, email);
      grantAccess(service, id, accountId);
    }
    announceMembership(service, [accountId], null);
  });
