import { announce } from '../events/announce.ts';
import { conflict } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { announceTeam } from '../teams/membership.ts';
import { announcePeople } from './companyRecord.ts';
import { deleteInvitations } from './deleteInvitations.ts';

const LIFE_MS = 30 * 24 * 3_600_000;

/** Called before invitations are read, so that none needs a timer. */
export const expireInvitations = ({ db, now }: Service): void => {
  db.change(
    "UPDATE invitations SET status = 'EXPIRED' WHERE status = 'PENDING' AND created_at < ?",
    timeText(now() - LIFE_MS),
  );
};

const accountOf = ({ db }: Service, email: string) =>
  db.value<number | undefined>('SELECT id FROM accounts WHERE email = ?', email);

interface Invited {
  email: string;
  company_id: number | null;
  team_id: number | null;
}

const tellInviting = (service: Service, { company_id, team_id }: Omit<Invited, 'email'>) => {
  if (company_id) announcePeople(service, company_id);
  if (team_id) announceTeam(service, team_id);
};

/** An invitation was answered or withdrawn: it stands no longer on the other computers of either side. */
export const announceAnswer = (service: Service, invited: Invited): void => {
  tellInviting(service, invited);
  const account = accountOf(service, invited.email);
  if (account) announce(service, 'teams_changed', [account]);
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
    const now = timeText(service.now());
    const id = db.insert('invitations', {
      email,
      company_id: companyId,
      team_id: teamId,
      created_at: now,
      updated_at: now,
    });
    deleteInvitations(service, [`${same} AND id <> ?`, email, companyId, teamId, id]);
    tellInviting(service, { company_id: companyId, team_id: teamId });
    const account = accountOf(service, email);
    if (account) db.afterCommit(() => events.toAccounts([account], 'invitation_sent', { id }));
    return id;
  });
};
