import { forbidden } from '../problem.ts';
import type { Service } from '../service.ts';
import { announceChange, HEAD_COLUMNS, SNIPPETS, type SnippetHead } from '../snippets/snippetStore.ts';
import { deleteSnippets } from '../snippets/snippetTrash.ts';
import { deleteTeam, membersOf } from '../teams/membership.ts';
import { revokeSignIns } from './signIns.ts';

/** A team works on with what one of its people wrote, and others have changed since. */
const passToLeaders = (service: Service, accountId: number) => {
  const teams = service.db
    .all<{ team_id: number }>(
      'SELECT DISTINCT team_id FROM snippets WHERE user_id = ? AND team_id IS NOT NULL',
      accountId,
    )
    .map(({ team_id }) => team_id);
  for (const teamId of teams) {
    service.db.change(
      `UPDATE snippets SET user_id = (SELECT user_id FROM teams WHERE id = team_id), stamp = ?
        WHERE team_id = ? AND user_id = ?`,
      service.stamp(),
      teamId,
      accountId,
    );
    announceChange(service, membersOf(service, teamId));
  }
};

/** All that is the account's own goes. A program that asked for it signs itself out; the others are told. */
export const deleteAccount = (service: Service, id: number, stayingSignIn = ''): void => {
  const { db } = service;
  db.transaction(() => {
    if (db.value<number>('SELECT count(*) FROM companies WHERE company_admin_user_id = ?', id))
      throw forbidden(
        'This account administers a company. Choose another administrator for the company first, or delete it.',
      );
    for (const { id: teamId } of db.all<{ id: number }>('SELECT id FROM teams WHERE user_id = ?', id))
      deleteTeam(service, teamId);
    passToLeaders(service, id);
    deleteSnippets(
      service,
      db.all<SnippetHead>(`SELECT ${HEAD_COLUMNS} FROM ${SNIPPETS} WHERE s.user_id = ?`, id),
    );
    db.change(
      "DELETE FROM invitations WHERE status = 'ACCEPTED' AND email = (SELECT email FROM accounts WHERE id = ?)",
      id,
    );
    revokeSignIns(service, id, { except: stayingSignIn });
    db.change('DELETE FROM accounts WHERE id = ?', id);
  });
};
