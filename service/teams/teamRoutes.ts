import { z } from 'zod';
import { LIMITS } from '../accounts/accountRecord.ts';
import {
  administersCompany,
  requireCompanyAdministrator,
  requireMember,
} from '../companies/companyAccess.ts';
import { created, pageOf } from '../http/answer.ts';
import { type Condition, countRows, type Listing, listRows } from '../http/listRows.ts';
import { onceByKey } from '../http/onceByKey.ts';
import { pathId } from '../http/queryValues.ts';
import { readBody, textBetween } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { type Route, type SignedInCall, user } from '../http/route.ts';
import { nextVersion, type Versioned } from '../http/versions.ts';
import { forbidden, invalid, limitReached, notFound } from '../problem.ts';
import { timeText } from '../service.ts';
import { announceChange } from '../snippets/snippetStore.ts';
import { announceTeam, deleteTeam, grantAccess, membersOf, withdrawAccess } from './membership.ts';

interface TeamRow extends Versioned {
  id: number;
  name: string;
  user_id: number;
  company_id: number | null;
  leader_email: string;
  leader_name: string;
  snippets: number;
  created_at: string;
}

const COLUMNS = `t.*, leader.email AS leader_email, leader.full_name AS leader_name,
  (SELECT count(*) FROM snippets WHERE team_id = t.id AND destroy_time IS NULL) AS snippets`;
const TEAMS = 'teams t JOIN accounts leader ON leader.id = t.user_id';

const teamRecord = (row: TeamRow) => ({
  id: row.id,
  name: row.name,
  type: row.company_id ? 'COMPANY' : 'TEAM',
  email: row.leader_email,
  user_id: row.user_id,
  companyId: row.company_id,
  teamResources: row.snippets,
  ...recordTimes(row),
});

const listing = (...where: Condition[]): Listing => ({
  columns: COLUMNS,
  from: TEAMS,
  id: 't.id',
  where,
  search: ['t.name'],
  orderBy: {
    created_at: 't.created_at',
    updated_at: 't.updated_at',
    name: 'fold(t.name)',
    email: 'leader.email',
  },
});

const joinedBy = (accountId: number): Condition => [
  't.id IN (SELECT team_id FROM team_access WHERE account_id = ?)',
  accountId,
];

const led = ({ caller }: SignedInCall) =>
  listing(['t.user_id = ? AND t.company_id IS NULL', caller.accountId]);

const shared = ({ caller }: SignedInCall) =>
  listing(['t.user_id <> ? AND t.company_id IS NULL', caller.accountId], joinedBy(caller.accountId));

/** Administrators have access to all of their company's teams. */
const ofCompany = ({ service, caller }: SignedInCall) =>
  listing(['t.company_id = ?', requireMember(service, caller)], joinedBy(caller.accountId));

export const findTeam = ({ service, caller }: SignedInCall, id: number): TeamRow => {
  const row = service.db.one<TeamRow>(
    `SELECT ${COLUMNS} FROM ${TEAMS} WHERE t.id = ? AND ${joinedBy(caller.accountId)[0]}`,
    id,
    caller.accountId,
  );
  if (!row) throw notFound('This team no longer exists.');
  return row;
};

/** Personal teams are run by their leader, a company's by its administrator. */
export const findLedTeam = (call: SignedInCall, id: number): TeamRow => {
  const row = findTeam(call, id);
  const leads = row.company_id
    ? administersCompany(call.service, call.caller.accountId, row.company_id)
    : row.user_id === call.caller.accountId;
  if (!leads) throw forbidden("Only the team's leader can do this.");
  return row;
};

const createTeam = (call: SignedInCall, companyId: number | null, limit: number) => {
  const { service, caller, body } = call;
  const { db } = service;
  const { name } = readBody(z.object({ name: textBetween('The name', companyId ? 1 : 2, 200) }), body);
  const create = () => {
    const held = companyId
      ? db.value<number>('SELECT count(*) FROM teams WHERE company_id = ?', companyId)
      : countRows(db, led(call));
    if (held >= limit) throw limitReached(`There can be at most ${limit} teams.`);
    const now = timeText(service.now());
    const id = db.insert('teams', {
      name,
      user_id: caller.accountId,
      company_id: companyId,
      created_at: now,
      updated_at: now,
    });
    grantAccess(service, id, caller.accountId);
    return id;
  };
  return created(onceByKey(call, { kind: 'teams', create, read: (id) => teamRecord(findTeam(call, id)) }));
};

const renameTeam = (call: SignedInCall) => {
  const { service, params, body } = call;
  const row = findLedTeam(call, pathId(params.id));
  const { id, company_id } = row;
  const { name } = readBody(z.object({ name: textBetween('The name', company_id ? 1 : 2, 200) }), body);
  return service.db.transaction(() => {
    const version = nextVersion({ service, body, row, current: teamRecord(row), change: { name } });
    service.db.update('teams', id, { name, ...version });
    // The team's snippets carry its name.
    service.db.change('UPDATE snippets SET stamp = ? WHERE team_id = ?', service.stamp(), id);
    announceChange(service, membersOf(service, id));
    announceTeam(service, id);
    return teamRecord(findTeam(call, id));
  });
};

const removeTeam = (call: SignedInCall) => {
  const { id } = findLedTeam(call, pathId(call.params.id));
  call.service.db.transaction(() => deleteTeam(call.service, id));
  return { id };
};

const list = (teams: (call: SignedInCall) => Listing) => (call: SignedInCall) =>
  pageOf(listRows<TeamRow>(call.service.db, teams(call), call.query), teamRecord);

const count = (teams: (call: SignedInCall) => Listing) => (call: SignedInCall) =>
  countRows(call.service.db, teams(call));

export const teamRoutes: Route[] = [
  // The snippet editor asks here when it was told of no kind of team.
  user('GET /secured', () => {
    throw invalid('Say which teams to list.');
  }),
  user('GET /secured/teams', list(led)),
  user('GET /secured/shared-teams', list(shared)),
  user('GET /secured/company-teams', list(ofCompany)),
  user('GET /secured/teams-count', count(led)),
  user('GET /secured/shared-teams-count', count(shared)),
  user('GET /secured/company-teams-count', count(ofCompany)),
  user('GET /secured/shared-teams-available', (call) => countRows(call.service.db, shared(call)) > 0),

  user('GET /secured/teams/:id', (call) => {
    const row = findTeam(call, pathId(call.params.id));
    return { ...teamRecord(row), User: { full_name: row.leader_name } };
  }),
  user('GET /secured/company-teams/:id', (call) => {
    const row = findTeam(call, pathId(call.params.id));
    return { ...teamRecord(row), leaderFullName: row.leader_name };
  }),

  user('POST /secured/teams', (call) => createTeam(call, null, LIMITS.maxTeams)),
  user('POST /secured/company-teams', (call) =>
    createTeam(call, requireCompanyAdministrator(call.service, call.caller), LIMITS.companyMaxTeams),
  ),
  user('PUT /secured/teams/:id', renameTeam),
  user('PUT /secured/company-teams/:id', renameTeam),
  user('DELETE /secured/teams/:id', removeTeam),
  user('DELETE /secured/company-teams/:id', removeTeam),

  user('POST /secured/exit-team/:id', (call) => {
    const { service, caller, params } = call;
    const team = findTeam(call, pathId(params.id));
    if (team.user_id === caller.accountId)
      throw forbidden('The leader cannot leave the team, only delete it.');
    service.db.transaction(() => {
      service.db.change(
        'DELETE FROM invitations WHERE team_id = ? AND email = (SELECT email FROM accounts WHERE id = ?)',
        team.id,
        caller.accountId,
      );
      withdrawAccess(service, team.id, caller.accountId);
    });
    return {};
  }),
];
