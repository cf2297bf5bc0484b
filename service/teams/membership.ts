import { deleteInvitations } from '../companies/deleteInvitations.ts';
import { announce } from '../events/announce.ts';
import type { Service } from '../service.ts';
import { recordLoss } from '../snippets/snippetStore.ts';

export const announceMembership = (
  { db, events }: Service,
  accountIds: readonly number[],
  teamId: number | null,
) => db.afterCommit(() => events.toAccounts(accountIds, 'team_membership_changed', { teamId }));

const liveSnippets = ({ db }: Service, teamId: number): number[] =>
  db
    .all<{ id: number }>('SELECT id FROM snippets WHERE team_id = ? AND destroy_time IS NULL', teamId)
    .map(({ id }) => id);

export const membersOf = ({ db }: Service, teamId: number): number[] =>
  db
    .all<{ account_id: number }>('SELECT account_id FROM team_access WHERE team_id = ?', teamId)
    .map(({ account_id }) => account_id);

/** Its name, its people or whom it has invited: whoever sees the team sees them. */
export const announceTeam = (service: Service, teamId: number): void =>
  announce(service, 'teams_changed', membersOf(service, teamId));

/** From now on the account sees the team's snippets, the old ones too. */
export const grantAccess = (service: Service, teamId: number, accountId: number): void => {
  service.db.change(
    'INSERT OR IGNORE INTO team_access (team_id, account_id, stamp) VALUES (?, ?, ?)',
    teamId,
    accountId,
    service.stamp(),
  );
  announceMembership(service, [accountId], teamId);
  announceTeam(service, teamId);
};

export const withdrawAccess = (service: Service, teamId: number, accountId: number): void => {
  if (!service.db.change('DELETE FROM team_access WHERE team_id = ? AND account_id = ?', teamId, accountId))
    return;
  recordLoss(service, [accountId], liveSnippets(service, teamId));
  announceMembership(service, [accountId], teamId);
  announceTeam(service, teamId);
};

/** Its snippets, members and invitations go with it. */
export const deleteTeam = (service: Service, teamId: number): void => {
  const members = membersOf(service, teamId);
  recordLoss(service, members, liveSnippets(service, teamId));
  deleteInvitations(service, ['team_id = ?', teamId]);
  service.db.change('DELETE FROM teams WHERE id = ?', teamId);
  announceMembership(service, members, teamId);
  service.db.afterCommit(() => service.events.toAccounts(members, 'team_deleted', { teamId }));
};
