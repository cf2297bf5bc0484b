import { conflict } from '../problem.ts';
import { type Service, timeText } from '../service.ts';

const LIFE_MS = 30 * 24 * 3_600_000;

/** Called before invitations are read, so that none needs a timer. */
export const expireInvitations = ({ db, now }: Service): void => {
  db.change(
    "UPDATE invitations SET status = 'EXPIRED' WHERE status = 'PENDING' AND created_at < ?",
    timeText(now() - LIFE_MS),
  );
};

/** To a company or into one of its teams, or a personal one. Answers its id. */
export const createInvitation = (
  service: Service,
  {
    email,
    companyId = null,
    teamId = null,
  }: { email: string; companyId?: number | null; teamId?: number | null },
): number => {
  const { db, events } = service;
  expireInvitations(service);
  return db.transaction(() => {
    const same = 'email = ? AND company_id IS ? AND team_id IS ?';
    const standing = `SELECT count(*) FROM invitations WHERE ${same} AND status IN ('PENDING', 'ACCEPTED')`;
    if (db.value<number>(standing, email, companyId, teamId))
      throw conflict('This person is already invited.');
    db.change(`DELETE FROM invitations WHERE ${same}`, email, companyId, teamId);
    const now = timeText(service.now());
    const id = db.insert('invitations', {
      email,
      company_id: companyId,
      team_id: teamId,
      created_at: now,
      updated_at: now,
    });
    const account = db.value<number | undefined>('SELECT id FROM accounts WHERE email = ?', email);
    if (account) db.afterCommit(() => events.toAccounts([account], 'invitation_sent', { id }));
    return id;
  });
};
