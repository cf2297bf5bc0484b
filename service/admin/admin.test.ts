import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, snippet } from '../testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let root: Client;
let ann: Client;
const logged: string[] = [];

beforeAll(async () => {
  service = await startTestService({
    log: (line) => logged.push(line),
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  root = await service.signIn('root@example.org');
  ann = await service.signUp('ann');
});
afterAll(() => service.stop());

test('accounts are found, sorted and changed, and keep what the form does not know', async () => {
  await ann.post('/secured/statistics/increment', { resources_success: true });
  const found = (await root.get('/secured/admin/users?q=ANN@&orderBy=realExpansions&page=0&pageSize=10'))
    .data;
  expect(found).toMatchObject([{ email: ann.email, resourcesSuccess: 1, bannedDate: null }]);
  const change = {
    ...found[0],
    roles: ['ROLE_USER', 'ROLE_CUSTOMER_SUPPORT', 'ROLE_COMPANY_ADMIN'],
    telemetryConsent: 'denied',
  };
  const { data } = await root.put(`/secured/admin/users/${ann.id}`, change);
  expect(data).toMatchObject({ roles: ['ROLE_USER', 'ROLE_CUSTOMER_SUPPORT'], telemetryConsent: 'denied' });
  expect((await ann.get(`/secured/users/${ann.id}`)).data.triggersState.inlinePrefix).toBe(';');
});

test('a role that was taken away counts at once, whatever the token says', async () => {
  const { id } = (
    await root.post('/secured/admin/users', {
      email: 'two@example.org',
      password: PASSWORD,
      confirmPassword: PASSWORD,
      fullName: '',
    })
  ).data;
  const two = await service.signIn('two@example.org');
  const reads = async () => (await two.get('/secured/admin/users')).status;
  expect(await reads()).toBe(403);
  const account = (await root.get(`/secured/admin/users/${id}`)).data;
  await root.put(`/secured/admin/users/${id}`, { ...account, roles: ['ROLE_ADMIN'] });
  expect(await reads()).toBe(200);
  await root.put(`/secured/admin/users/${id}`, { ...account, roles: ['ROLE_USER'] });
  expect(await reads()).toBe(403);
});

test('an administrator cannot lock themselves out', async () => {
  const change = async (id: number, changes: object) =>
    (await root.put(`/secured/admin/users/${id}`, changes)).status;
  for (const changes of [
    { bannedDate: new Date().toISOString() },
    { isActive: false },
    { roles: ['ROLE_USER', 'ROLE_CUSTOMER_SUPPORT'] },
  ])
    expect(await change(root.id, changes)).toBe(403);
  // Nobody could use an account without any role.
  for (const roles of [[], ['ROLE_COMPANY_ADMIN']]) expect(await change(ann.id, { roles })).toBe(400);
  const own = (await root.get(`/secured/admin/users/${root.id}`)).data;
  expect(own).toMatchObject({ isActive: true, roles: ['ROLE_ADMIN'] });
  expect(await change(root.id, { ...own, fullName: 'Root' })).toBe(200);
});

test('a banned account is told so, a suspended one comes back whole', async () => {
  const bob = await service.signUp('bob');
  const ban = (bannedDate: string | null) => root.put(`/secured/admin/users/${bob.id}`, { bannedDate });
  await ban(new Date().toISOString());
  expect((await bob.get('/secured/sessions')).code).toBe('AUTH_ACCOUNT_BANNED');
  await expect(service.signIn(bob.email)).rejects.toThrow('ACCOUNT_BANNED');
  await ban(null);

  const again = await service.signIn(bob.email);
  await root.delete(`/secured/admin/users/${bob.id}`);
  expect((await again.get('/secured/sessions')).code).toBe('AUTH_SESSION_INVALIDATED');
  expect((await root.get('/secured/admin/users?destroy_time=true')).data).toMatchObject([{ id: bob.id }]);
  await root.post(`/secured/admin/users/${bob.id}/restore`);
  expect((await (await service.signIn(bob.email)).get('/secured/resources-count')).data).toBe(2);
  expect((await root.delete(`/secured/admin/users/${root.id}`)).status).toBe(403);
});

test('what administrators see of snippets tells nothing of their contents', async () => {
  await ann.post('/secured/resources', snippet('salary', { prefix: '!!!', value: 'secret' }));
  const { body, data } = await root.get(`/secured/users/${ann.id}/resources-meta`);
  expect(data).toMatchObject({
    count: 3,
    byType: { text: 3 },
    byPrefix: { ';': 2, other: 1 },
    starterPack: 'en',
  });
  expect(JSON.stringify(body)).not.toMatch(/salary|secret|hello/);
  expect(logged).toEqual([`Account ${root.id} looked at the summary of account ${ann.id}'s snippets.`]);
  expect((await root.get('/secured/users/999/resources-meta')).status).toBe(400);
});

test('the funnel counts who finished the tutorial without ever expanding', async () => {
  const eve = await service.signUp('eve');
  await eve.patch(`/secured/users/${eve.id}`, { resourcesTutorial: true });
  await eve.post('/secured/statistics/increment', { resources_success: true, demo: true });
  expect((await root.get('/secured/admin/onboarding-funnel')).data).toMatchObject({
    tutorialDone: 1,
    activated: 1,
    tutorialNeverExpanded: 1,
  });
});

test('whom an administrator activates gets all credits, once', async () => {
  const eva = await service.signUp('eva');
  service.service.db.update('accounts', eva.id, { is_active: false, ai_credits: 50, credits_due: 50 });
  const activate = (isActive: boolean) => root.put(`/secured/admin/users/${eva.id}`, { isActive });
  const { events } = await eva.listen();
  await activate(true);
  await expect.poll(() => events.map(({ name }) => name)).toContain('email_confirmed');
  await activate(false);
  await activate(true);
  expect((await eva.get(`/secured/users/${eva.id}/credits`)).data.aiCredits).toBe(100);
});

test('an id that is no number is no company', async () => {
  const boss = await service.signUp('boss');
  await root.post('/secured/admin/companies', { name: 'Northwind', company_admin_user_id: boss.id });
  const found = async (id: string) =>
    (await root.get(`/secured/admin/companies?companyId=${id}`)).data.length;
  expect([await found('abc'), await found('1x'), await found('%201')]).toEqual([0, 0, 1]);
});
