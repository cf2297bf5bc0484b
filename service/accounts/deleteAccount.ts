import { forbidden } from '../problem.ts';
import type { Service } from '../service.ts';
import { SNIPPET_COLUMNS, SNIPPETS, type SnippetRow } from '../snippets/snippetStore.ts';
import { deleteSnippets } from '../snippets/snippetTrash.ts';
import { deleteTeam } from '../teams/membership.ts';
import { revokeSignIns } from './signIns.ts';

/** Everything of the account goes. A program that asked for it signs itself out; the others are told. */
export const deleteAccount = (service: Service, id: number, stayingSignIn = ''): void => {
  const { db } = service;
  db.transaction(() => {
    if (db.value<number>('SELECT count(*) FROM companies WHERE company_admin_user_id = ?', id))
      throw forbidden('This account administers a company. Delete the company first.');
    for (const { id: teamId } of db.all<{ id: number }>('SELECT id FROM teams WHERE user_id = ?', id))
      deleteTeam(service, teamId);
    // Whoever shares a team with this account loses these snippets too.
    deleteSnippets(
      service,
      db.all<SnippetRow>(`SELECT ${SNIPPET_COLUMNS} FROM ${SNIPPETS} WHERE s.user_id = ?`, id),
    );
    db.change(
      "DELETE FROM invitations WHERE status = 'ACCEPTED' AND email = (SELECT email FROM accounts WHERE id = ?)",
      id,
    );
    revokeSignIns(service, id, { except: stayingSignIn });
    db.change('DELETE FROM accounts WHERE id = ?', id);
  });
};
