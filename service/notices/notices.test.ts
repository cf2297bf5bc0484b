import { afterAll, beforeAll, expect, test } from 'vitest';
import { Client } from '../testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let root: Client;
let ann: Client;
let clock = Date.now();

beforeAll(async () => {
  service = await startTestService({
    now: () => clock,
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  root = await service.signIn('root@example.org');
  ann = await service.signUp('ann');
});
afterAll(() => service.stop());

const inMinutes = (minutes: number) => new Date(clock + minutes * 60_000).toISOString();

test('a maintenance window is announced, runs and ends, also for those who come late', async () => {
  const early = await ann.listen();
  const current = async () => (await ann.get('/secured/maintenance-window/current')).body.window;
  expect(await current()).toBeNull();
  const window = { scheduledStartAt: inMinutes(10), etaMinutes: 5, message: 'New disks' };
  const { id } = (await root.post('/secured/admin/maintenance-windows', window)).data;
  expect(await current()).toEqual({ id, status: 'scheduled', ...window });

  clock += 12 * 60_000;
  expect((await current()).status).toBe('active');
  const late = await root.listen();
  await root.post(`/secured/admin/maintenance-windows/${id}/complete`);
  expect(await current()).toBeNull();
  for (const { events } of [early, late])
    await expect
      .poll(() => events.map(({ name }) => name).filter((name) => name.startsWith('maintenance')))
      .toEqual(['maintenance_window_scheduled', 'maintenance_window_completed']);
  expect((await root.get('/secured/admin/maintenance-windows/eta-average')).body).toEqual({ etaMinutes: 2 });

  // One that nobody ends is over by itself.
  await root.post('/secured/admin/maintenance-windows', { scheduledStartAt: inMinutes(0), etaMinutes: 5 });
  clock += 16 * 60_000;
  expect(await current()).toBeNull();
});

test('of several maintenance windows users are told of the next one', async () => {
  const { events } = await ann.listen();
  const schedule = async (minutes: number, etaMinutes: number) =>
    (
      await root.post('/secured/admin/maintenance-windows', {
        scheduledStartAt: inMinutes(minutes),
        etaMinutes,
      })
    ).data;
  const listed = async () => (await root.get('/secured/admin/maintenance-windows')).body.windows;
  // Without a length it is expected to take as long as the last ones.
  const soon = await schedule(0, 0);
  expect(soon).toMatchObject({ status: 'active', etaMinutes: 2 });
  expect((await listed())[0]).toMatchObject({ id: soon.id, status: 'scheduled' });
  const later = await schedule(600, 5);
  await root.delete(`/secured/admin/maintenance-windows/${later.id}`);
  const last = await schedule(700, 5);
  await root.post(`/secured/admin/maintenance-windows/${soon.id}/complete`);
  const told = () =>
    events
      .filter(({ name }) => name.startsWith('maintenance'))
      .map(({ name, data }) => [name.split('_').at(-1), (data as { id: number }).id]);
  await expect.poll(told).toEqual([
    ['scheduled', soon.id],
    ['scheduled', soon.id],
    ['cancelled', later.id],
    ['scheduled', soon.id],
    ['scheduled', soon.id],
    ['completed', soon.id],
    ['scheduled', last.id],
  ]);
});

test('release notes are written by administrators and read by everybody', async () => {
  const note = { title: 'Faster', version: '1.2.0', date: null, description: '<p>All of it.</p>' };
  expect((await ann.post('/secured/changelogs', note)).status).toBe(403);
  const { id } = (await root.post('/secured/changelogs', note)).data;
  await root.put(`/secured/changelogs/${id}`, { ...note, title: 'Much faster' });
  expect((await ann.get('/secured/changelogs?q=1.2')).data).toMatchObject([
    { ...note, title: 'Much faster' },
  ]);
  await root.delete(`/secured/changelogs/${id}`);
  expect((await ann.get('/secured/changelogs')).data).toEqual([]);
});

test('an error report keeps its story, not the secrets of the request that failed', async () => {
  const value = {
    message: 'Request failed',
    config: { headers: { Authorization: 'Bearer abc' } },
    cause: { name: 'AxiosError', request: {}, password: 'x', status: 500 },
  };
  expect((await new Client(service.url).post('/error-messages', { value })).status).toBe(201);
  await ann.post('/error-messages', { value: { message: 'Paste failed: dear diary' } });
  expect((await root.get('/secured/admin/error-messages')).data).toMatchObject([
    { user_id: ann.id, value: { message: 'Paste failed: …' } },
    { user_id: null, value: { message: 'Request failed', cause: { name: 'AxiosError', status: 500 } } },
  ]);
  expect(JSON.stringify((await root.get('/secured/admin/error-messages')).body)).not.toMatch(/abc|password/);
});

test('the switch for analytics reaches every program', async () => {
  const { events } = await ann.listen();
  await root.post('/secured/admin/app-settings/posthog-enabled', { enabled: false });
  await expect
    .poll(() => events.filter(({ name }) => name.startsWith('posthog')).map(({ data }) => data))
    .toEqual([{ posthogEnabled: true }, { posthogEnabled: false }]);
  expect((await root.post('/secured/admin/app-settings/whisper-enabled', { enabled: true })).status).toBe(
    400,
  );
});

test('a forced end reaches every program, also one whose banner hangs for no reason', async () => {
  const clear = async () => (await root.post('/secured/admin/maintenance-windows/force-clear')).body;
  await clear();
  const { events, close } = await ann.listen();
  expect(await clear()).toEqual({ cancelled: 0 });
  await expect.poll(() => events).toContainEqual({ name: 'maintenance_window_cancelled', data: {} });
  close();
});
