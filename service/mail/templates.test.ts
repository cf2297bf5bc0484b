import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '../testing/client.ts';
import { pressButton, startMailServer } from '../testing/mailServer.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let box: Awaited<ReturnType<typeof startMailServer>>;
let service: TestService;
let root: Client;
const everybody: Record<string, Client> = {};

beforeAll(async () => {
  box = await startMailServer();
  service = await startTestService({
    outside: { mail: { ...box.settings, sendKey: 'open sesame' } },
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  root = await service.signIn('root@example.org');
  for (const name of ['ann', 'bob', 'carl', 'dora']) {
    const client = await service.signUp(name);
    everybody[name] = client;
    await pressButton((await box.next(client.email)).link);
    if (name !== 'carl') await client.patch(`/secured/users/${client.id}`, { emailSubscribe: true });
  }
  await root.delete(`/secured/admin/users/${everybody.dora!.id}`);
});
afterAll(async () => {
  await service.stop();
  await box.stop();
});

const write = async (name: string, value = '<p>All <b>new</b></p>') =>
  (await root.post('/secured/emails', { name, value, secretKey: '' })).data.id as number;
const send = (id: number, changes: object = {}) =>
  root.post(`/secured/emails/${id}`, {
    sendToAllUsers: true,
    selectedUsersEmails: [],
    secretKey: 'open sesame',
    value: 'not this',
    ...changes,
  });
const log = async (query = '') =>
  (await root.get(`/secured/admin/email-logs?page=0&pageSize=10${query}`)).data;

test('a text reaches all who accept mails, and nobody else', async () => {
  const id = await write('News');
  const { sent, total, leftOut } = (await send(id)).data;
  expect([sent, total]).toEqual([2, 2]);
  expect(leftOut).toEqual({ noMail: 2, unconfirmed: 0 });
  for (const name of ['ann', 'bob']) {
    const mail = await box.next(`${name}@example.org`);
    expect(mail.subject).toBe('News');
    expect(mail.text).toContain('All <b>new</b>');
  }
  expect(box.mails).toEqual([]);

  const entries = await log('&q=BOB&orderBy=created_at');
  expect(entries[0]).toMatchObject({
    recipient: 'bob@example.org',
    type: 'template',
    subject: 'News',
    status: 'sent',
  });
  expect(entries[0].ses_message_id).toMatch(/@/);
  for (const { id } of (await log()).slice(0, 2))
    expect((await root.get(`/secured/admin/email-logs/${id}`)).body.body).toBe('<p>All <b>new</b></p>');
});

test('chosen users get it unless they have unsubscribed', async () => {
  const id = await write('For some');
  const chosen = (...selectedUsersEmails: string[]) =>
    send(id, { sendToAllUsers: false, selectedUsersEmails });
  expect((await chosen('ann@example.org', 'carl@example.org', 'stranger@example.org')).data).toEqual({
    sent: 1,
    total: 1,
    leftOut: { noMail: 1, unconfirmed: 0 },
  });
  await box.next('ann@example.org');
  expect((await chosen('carl@example.org')).status).toBe(400);
  expect((await chosen()).status).toBe(400);
  expect((await send(id, { secretKey: 'open' })).status).toBe(403);
  expect(box.mails).toEqual([]);
});

test('who sends a text hears how many addresses were refused, and finds them in the log', async () => {
  box.state.refuse = ['bob@example.org'];
  expect((await send(await write('Half of it'))).data).toMatchObject({ sent: 1, total: 2 });
  box.state.refuse = false;
  await box.next('ann@example.org');
  expect((await log('&q=bob'))[0]).toMatchObject({ subject: 'Half of it', status: 'failed' });
});

test('a text that was changed since it was read is not sent', async () => {
  const id = await write('Draft');
  const { updatedAt } = (await root.get(`/secured/emails/${id}`)).data;
  await root.patch(`/secured/emails/${id}`, { value: '<p>Something else</p>' });
  const reply = await send(id, { expectedUpdatedAt: updatedAt });
  expect([reply.status, reply.code]).toEqual([409, 'VERSION_CONFLICT']);
  expect(box.mails).toEqual([]);
});

test('what the mail server refuses stands in the log as failed', async () => {
  box.state.refuse = true;
  const reply = await send(await write('Refused'));
  box.state.refuse = false;
  expect(reply.status).toBe(502);
  expect((await log())[0]).toMatchObject({
    subject: 'Refused',
    status: 'failed',
    error: expect.stringContaining('550'),
  });
});

test('the log never holds a link that opens an account', async () => {
  await root.post('/users/forgot-password', { email: 'ann@example.org' });
  const { link } = await box.next('ann@example.org');
  const [entry] = await log('&q=ann');
  expect(entry.type).toBe('reset-password');
  const { body } = (await root.get(`/secured/admin/email-logs/${entry.id}`)).body;
  expect(body).toContain('Choose a new password');
  expect(JSON.stringify(service.service.db.all('SELECT * FROM mail_log'))).not.toContain(
    link.split('/').at(-1),
  );
});

test('templates are kept, found and changed by administrators alone', async () => {
  const id = await write('Spring');
  expect((await root.patch(`/secured/emails/${id}`, { name: 'Summer', value: '<p>x</p>' })).data.name).toBe(
    'Summer',
  );
  expect((await root.get('/secured/emails?page=1&pageSize=9&q=summ')).data).toMatchObject([{ id }]);
  const { ann } = everybody;
  for (const path of ['/secured/emails', `/secured/emails/${id}`, '/secured/admin/email-logs'])
    expect((await ann!.get(path)).status).toBe(403);
  expect(
    (await ann!.post(`/secured/emails/${id}`, { sendToAllUsers: true, secretKey: 'open sesame' })).status,
  ).toBe(403);
  await root.delete(`/secured/emails/${id}`);
  expect((await send(id)).status).toBe(404);
});

test('planned maintenance is mailed to those who were chosen', async () => {
  const window = { scheduledStartAt: '2030-05-06T07:08:00.000Z', etaMinutes: 5, message: 'New disks' };
  const plan = (selectedUsersEmails: string[]) =>
    root.post('/secured/admin/maintenance-windows', {
      ...window,
      sendToAllUsers: false,
      selectedUsersEmails,
    });
  expect((await plan([])).status).toBe(400);
  const planned = await plan(['ann@example.org', 'carl@example.org']);
  expect(planned).toMatchObject({
    status: 201,
    body: { mails: { total: 1, leftOut: { noMail: 1, unconfirmed: 0 } } },
  });
  const { text } = await box.next('ann@example.org');
  expect(text).toContain('May 6, 2030 at 7:08 AM UTC');
  expect(text).toContain('New disks');
  expect(box.mails).toEqual([]);
});
