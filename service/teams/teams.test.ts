import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type Client, snippet } from '../testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let root: Client;
let count = 0;

beforeAll(async () => {
  service = await startTestService({
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  root = await service.signIn('root@example.org');
});
afterAll(() => service.stop());

const people = (...names: string[]) => {
  count += 1;
  return Promise.all(names.map((name) => service.signUp(`${name}${count}`)));
};

const invitationOf = async (client: Client) =>
  (await client.get('/secured/invitations?status=PENDING')).data[0];

const answer = async (client: Client, status: 'ACCEPTED' | 'DECLINED') =>
  client.post(`/secured/accept-invitation/${(await invitationOf(client)).id}`, { status });

const teamWith = async (leader: Client, ...members: Client[]) => {
  const { id } = (await leader.post('/secured/teams', { name: 'Support' })).data;
  for (const { email } of members) await leader.post('/secured/team-users', { email, teamId: id });
  return id as number;
};

const delta = async (client: Client, since: string) => {
  const { updated, deletedIds, serverTime } = (await client.get(`/secured/resources/sync?since=${since}`))
    .data;
  return { keys: updated.map(({ key }: { key: string }) => key), deletedIds, serverTime };
};

describe('a personal team', () => {
  test('shows its old snippets to those who join, and takes them back from those who leave', async () => {
    const [ann, bob] = await people('ann', 'bob');
    const teamId = await teamWith(ann!, bob!);
    const { id } = (await ann!.post('/secured/resources', snippet('team', { teamId }))).data;
    const start = (await bob!.get('/secured/resources/sync')).data.serverTime;

    // Invited is not yet joined.
    expect((await bob!.get(`/secured/resources/${id}`)).status).toBe(404);
    const stream = await bob!.listen();
    expect((await answer(bob!, 'ACCEPTED')).data).toMatchObject({ type: 'TEAM', status: 'ACCEPTED' });
    await expect.poll(() => stream.events.map(({ name }) => name)).toContain('team_membership_changed');
    const joined = await delta(bob!, start);
    expect(joined.keys).toContain('team');

    // Members add to the team, but change only what is theirs.
    expect((await bob!.put(`/secured/resources/${id}`, snippet('mine'))).status).toBe(403);
    const own = (await bob!.post('/secured/resources', snippet('bobs', { teamId }))).data;
    expect((await ann!.put(`/secured/resources/${own.id}`, snippet('bobs'))).status).toBe(200);

    expect((await bob!.post(`/secured/exit-team/${teamId}`)).status).toBe(200);
    expect((await delta(bob!, joined.serverTime)).deletedIds).toEqual([id, own.id]);
    expect((await bob!.get('/secured/shared-teams-available')).data).toBe(false);
    expect((await ann!.get(`/secured/resources/${own.id}`)).status).toBe(200);
  });

  test('a new name reaches the copies of its snippets, its end removes them', async () => {
    const [ann, bob] = await people('ann', 'bob');
    const teamId = await teamWith(ann!, bob!);
    await answer(bob!, 'ACCEPTED');
    const { id } = (await ann!.post('/secured/resources', snippet('shared', { teamId }))).data;
    const { serverTime } = (await bob!.get('/secured/resources/sync')).data;
    await ann!.put(`/secured/teams/${teamId}`, { teamId, name: 'Sales' });
    const { updated } = (await bob!.get(`/secured/resources/sync?since=${serverTime}`)).data;
    expect(updated.find((row: { id: number }) => row.id === id).teamName).toBe('Sales');
    await ann!.delete(`/secured/teams/${teamId}`);
    for (const client of [ann!, bob!]) expect((await delta(client, serverTime)).deletedIds).toEqual([id]);
  });

  test('a renamed snippet whose old trigger a team owns answers with the team’s row', async () => {
    const [ann] = await people('ann');
    const teamId = await teamWith(ann!);
    const own = (await ann!.post('/secured/resources', snippet('sig'))).data;
    await ann!.post('/secured/resources', snippet('sig', { teamId, name: 'Of the team' }));
    const execute = async (headers = {}) =>
      ann!.post('/secured/execute-resource', { resourceKeyIdentifier: ';sig' }, headers);
    const both = (await execute()).data.resources;
    expect(both.map((row: { teamId: number | null }) => row.teamId)).toEqual([null, teamId]);
    await ann!.put(`/secured/resources/${own.id}`, snippet('sign'));
    const { status, data } = await execute({ 'if-modified-since': own.updatedAt });
    expect([status, data.resources[0].name]).toEqual([200, 'Of the team']);
  });

  test('lists who was asked, and lets nobody in by an invitation that was withdrawn or refused', async () => {
    const [ann, bob, eve] = await people('ann', 'bob', 'eve');
    const teamId = await teamWith(ann!, bob!, eve!);
    expect((await ann!.post('/secured/team-users', { email: bob!.email, teamId })).status).toBe(409);
    expect((await ann!.post('/secured/team-users', { email: ann!.email, teamId })).status).toBe(400);
    const members = (await ann!.get(`/secured/team-users?teamId=${teamId}&orderDirection=asc`)).data;
    expect(members).toMatchObject([
      { email: bob!.email, status: 'PENDING', userDetails: { full_name: expect.stringContaining('bob') } },
      { email: eve!.email, status: 'PENDING' },
    ]);
    const { id } = await invitationOf(bob!);
    expect((await eve!.post(`/secured/accept-invitation/${id}`, { status: 'ACCEPTED' })).status).toBe(404);
    await ann!.delete(`/secured/team-users/${members[0].id}?force=true&teamId=${teamId}`);
    expect((await bob!.post(`/secured/accept-invitation/${id}`, { status: 'ACCEPTED' })).status).toBe(404);
    await answer(eve!, 'DECLINED');
    expect((await ann!.get(`/secured/team-users-count?teamId=${teamId}`)).data).toBe(0);
    expect((await eve!.get(`/secured/teams/${teamId}`)).status).toBe(404);
  });

  test('is made once and joined once, however often the answer gets lost', async () => {
    const [ann, bob] = await people('ann', 'bob');
    const make = (key: string) =>
      ann!.post('/secured/teams', { name: 'Support' }, { 'idempotency-key': key });
    const [first, again, other] = [await make('a'), await make('a'), await make('b')];
    expect(again).toMatchObject({ status: 201, data: { id: first.data.id } });
    expect(other.data.id).not.toBe(first.data.id);
    await ann!.post('/secured/team-users', { email: bob!.email, teamId: first.data.id });
    const { id } = await invitationOf(bob!);
    const say = async (status: string) =>
      (await bob!.post(`/secured/accept-invitation/${id}`, { status })).status;
    expect([await say('ACCEPTED'), await say('ACCEPTED'), await say('DECLINED')]).toEqual([200, 200, 409]);
    expect((await bob!.get('/secured/shared-teams-count')).data).toBe(1);
  });

  test('goes with its leader’s account, and keeps what members wrote when theirs go', async () => {
    const [ann, bob] = await people('ann', 'bob');
    const teamId = await teamWith(ann!, bob!);
    await answer(bob!, 'ACCEPTED');
    const { id } = (await bob!.post('/secured/resources', snippet('bobs', { teamId }))).data;
    const { serverTime } = (await ann!.get('/secured/resources/sync')).data;
    const leave = (client: Client) =>
      client.post(`/secured/users/delete-own/${client.id}`, {
        email: client.email,
        password: PASSWORD,
        confirmPassword: PASSWORD,
        reason_code: 'other',
      });
    expect((await leave(bob!)).status).toBe(200);
    expect(await delta(ann!, serverTime)).toMatchObject({ keys: ['bobs'], deletedIds: [] });
    expect((await ann!.get(`/secured/resources/${id}`)).data.user_id).toBe(ann!.id);
    expect((await leave(ann!)).status).toBe(200);
    expect(service.service.db.value('SELECT count(*) FROM teams WHERE id = ?', teamId)).toBe(0);
  });
});

describe('a company', () => {
  const companyOf = async (boss: Client) =>
    (await root.post('/secured/admin/companies', { name: 'Acme', company_admin_user_id: boss.id })).data
      .id as number;

  test('its administrator invites people and shares teams with them, until one of them leaves', async () => {
    const [boss, bob, eve] = await people('boss', 'bob', 'eve');
    const companyId = await companyOf(boss!);
    await boss!.post('/secured/invitations', { email: bob!.email, companyId, type: 'COMPANY' });
    expect(await invitationOf(bob!)).toMatchObject({ type: 'COMPANY', companyId, company: { name: 'Acme' } });
    await answer(bob!, 'ACCEPTED');
    expect((await bob!.get(`/secured/users/${bob!.id}`)).data.company).toEqual({
      id: companyId,
      name: 'Acme',
    });
    expect((await bob!.get(`/secured/companies/${companyId}/credits`)).data.speechEligible).toBe(true);

    const { id: teamId } = (await boss!.post('/secured/company-teams', { name: 'Desk' })).data;
    const add = ({ email }: Client) => boss!.post('/secured/company-team-users', { email, teamId });
    expect((await add(eve!)).status).toBe(400);
    await add(bob!);
    await answer(bob!, 'ACCEPTED');
    const row = (await bob!.post('/secured/resources', snippet('desk', { teamId }))).data;
    expect(row.companyId).toBe(companyId);
    expect((await boss!.get(`/secured/resources?companyId=${companyId}`)).data).toEqual([row]);
    expect((await boss!.put(`/secured/resources/${row.id}`, snippet('desk'))).status).toBe(200);

    await bob!.post(`/secured/exit-company/${companyId}`, { userId: bob!.id });
    expect((await bob!.get(`/secured/resources/${row.id}`)).status).toBe(404);
    expect((await boss!.get(`/secured/company-team-users-count?teamId=${teamId}`)).data).toBe(0);
  });

  test('its administrator makes accounts and deletes only those', async () => {
    const [boss, bob] = await people('boss', 'bob');
    const companyId = await companyOf(boss!);
    const made = await boss!.post('/secured/company-users', {
      email: `made${count}@example.org`,
      password: PASSWORD,
      confirmPassword: PASSWORD,
      fullName: 'Made Here',
    });
    expect(made.data).toMatchObject({ createdFromCompanyId: companyId });
    await boss!.post('/secured/invitations', { email: bob!.email });
    await answer(bob!, 'ACCEPTED');
    expect((await boss!.delete(`/secured/company-users/${bob!.id}?force=true`)).status).toBe(403);
    expect((await boss!.delete(`/secured/company-users/${made.data.id}?force=true`)).status).toBe(200);
    expect((await boss!.get('/secured/company-users-count')).data).toBe(2);
  });

  test('a new administrator takes over its teams, which the former one neither sees nor takes along', async () => {
    const [boss, bob] = await people('boss', 'bob');
    const companyId = await companyOf(boss!);
    await boss!.post('/secured/invitations', { email: bob!.email });
    await answer(bob!, 'ACCEPTED');
    const { id: teamId } = (await boss!.post('/secured/company-teams', { name: 'Desk' })).data;
    await boss!.post('/secured/company-team-users', { email: bob!.email, teamId });
    await answer(bob!, 'ACCEPTED');
    const { id } = (await bob!.post('/secured/resources', snippet('desk', { teamId }))).data;

    const change = { name: 'Acme', company_admin_user_id: bob!.id };
    expect((await root.put(`/secured/admin/companies/${companyId}`, change)).status).toBe(200);
    expect((await boss!.get(`/secured/resources/${id}`)).status).toBe(404);
    expect((await bob!.get(`/secured/company-team-users?teamId=${teamId}`)).data).toEqual([]);
    await root.delete(`/secured/admin/users/${boss!.id}?force=true`);
    expect((await bob!.get(`/secured/resources/${id}`)).status).toBe(200);
  });

  test('deletes accounts that it made, but none that runs the server by now', async () => {
    const [boss] = await people('boss');
    await companyOf(boss!);
    const form = { fullName: 'Made here', password: PASSWORD, confirmPassword: PASSWORD };
    const make = async (email: string) =>
      (await boss!.post('/secured/company-users', { ...form, email })).data.id;
    const [ordinary, promoted] = [await make('ordinary@example.org'), await make('promoted@example.org')];
    await root.put(`/secured/admin/users/${promoted}`, { roles: ['ROLE_USER', 'ROLE_ADMIN'] });
    expect((await boss!.get(`/secured/company-users/${promoted}`)).data.createdFromCompanyId).toBeNull();
    for (const force of ['', '?force=true'])
      expect((await boss!.delete(`/secured/company-users/${promoted}${force}`)).status).toBe(403);
    expect((await boss!.delete(`/secured/company-users/${ordinary}?force=true`)).status).toBe(200);
  });

  test('its administrator can only delete it, on purpose; the people stay and are told', async () => {
    const [boss, bob] = await people('boss', 'bob');
    const companyId = await companyOf(boss!);
    await boss!.post('/secured/invitations', { email: bob!.email });
    await answer(bob!, 'ACCEPTED');
    const stream = await bob!.listen();
    const exit = (body: object) => boss!.post(`/secured/exit-company/${companyId}`, body);
    // As from a window that takes them for one of its people.
    expect((await exit({ userId: boss!.id })).status).toBe(403);
    expect((await bob!.get(`/secured/admin/companies/${companyId}`)).data.contents).toEqual({
      people: 2,
      teams: 0,
      snippets: 0,
    });
    expect((await exit({ deletesCompany: true })).status).toBe(200);
    await expect.poll(() => stream.events.map(({ name }) => name)).toContain('company_deleted');
    const { company, roles } = (await boss!.get(`/secured/users/${boss!.id}`)).data;
    expect({ company, roles }).toEqual({ company: null, roles: ['ROLE_USER'] });
    expect((await bob!.get('/secured/company-teams')).status).toBe(403);
  });
});
