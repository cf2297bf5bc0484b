import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '../testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let staff: Client;
let ann: Client;

beforeAll(async () => {
  service = await startTestService({
    accounts: [
      {
        email: 'staff@example.org',
        password: PASSWORD,
        fullName: 'Staff',
        roles: ['ROLE_ADMIN', 'ROLE_CUSTOMER_SUPPORT'],
      },
    ],
  });
  staff = await service.signIn('staff@example.org');
  ann = await service.signUp('ann');
});
afterAll(() => service.stop());

test('a question is heard, answered and closed', async () => {
  const { events } = await staff.listen();
  const form = { title: 'No paste', message: '<p>It does nothing.</p>', type: 'issue', user_id: staff.id };
  const { id, email, user_id } = (await ann.post('/secured/tickets', form)).data;
  expect({ email, user_id }).toEqual({ email: ann.email, user_id: ann.id });
  await expect.poll(() => events.at(-1)).toEqual({ name: 'new_ticket', data: { title: 'No paste' } });

  const say = (client: Client, message: string) =>
    client.post('/secured/messages', { ticket_id: id, message, user_id: 0 });
  await say(ann, form.message);
  await say(staff, 'Which application?');
  await staff.patch(`/secured/admin/tickets/${id}`, { unread: true });
  const ticket = (await ann.get(`/secured/tickets/${id}`)).data;
  expect(ticket).toMatchObject({
    unread: true,
    ticketMessages: [
      { user_id: ann.id, message: form.message },
      { user_id: staff.id, username: 'Staff' },
    ],
  });

  expect((await ann.patch(`/secured/admin/tickets/${id}`, { status: 'completed' })).status).toBe(403);
  expect((await ann.patch(`/secured/admin/tickets/${id}`, { unread: false })).data.unread).toBe(false);
  await staff.patch(`/secured/admin/tickets/${id}`, { status: 'completed' });
  expect((await say(ann, 'One more thing')).status).toBe(409);
  expect((await ann.get('/secured/tickets?page=1&pageSize=10&status=active')).data).toEqual([]);
  expect(
    (await staff.get('/secured/admin/tickets?page=1&pageSize=10&q=ann@&status=completed')).data,
  ).toHaveLength(1);
});

test('a diagnostics report is a ticket with its text inside', async () => {
  const { id } = (
    await ann.post('/secured/tickets', { title: 'Report', message: 'layout: de', type: 'diagnostics' })
  ).data;
  expect((await ann.get(`/secured/tickets/${id}`)).data.ticketMessages).toMatchObject([
    { message: 'layout: de' },
  ]);
});

test('what is sent again because its answer got lost is there once', async () => {
  const twice = async (path: string, body: object, key: string) => {
    const send = () => ann.post(path, body, { 'idempotency-key': key });
    const ids = [(await send()).data.id, (await send()).data.id];
    expect(ids[0]).toBe(ids[1]);
    return ids[0];
  };
  const ticket_id = await twice('/secured/tickets', { title: 'Once', message: 'x', type: 'other' }, 'a');
  await twice('/secured/messages', { ticket_id, message: '<p>Hello</p>' }, 'b');
  expect((await ann.get(`/secured/tickets/${ticket_id}`)).data.ticketMessages).toHaveLength(1);

  await ann.delete(`/secured/tickets/${ticket_id}`);
  const again = { title: 'Once', message: 'x', type: 'other' };
  expect((await ann.post('/secured/tickets', again, { 'idempotency-key': 'a' })).status).toBe(201);
  // The key of a message is one for its ticket alone.
  const other = (await ann.post('/secured/tickets', again)).data.id;
  const message = { ticket_id: other, message: '<p>Hello</p>' };
  expect((await ann.post('/secured/messages', message, { 'idempotency-key': 'b' })).status).toBe(201);
});
