import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '../testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let root: Client;
/** A little after midnight here: in UTC it may well be another day. */
const NOW = new Date(2026, 2, 10, 0, 30);

beforeAll(async () => {
  service = await startTestService({
    now: () => Number(NOW),
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  root = await service.signIn('root@example.org');
});
afterAll(() => service.stop());

const local = (day: number, hour = 12) => new Date(2026, 2, day, hour).toISOString();

test('downloads are counted by the days of this computer, and the list agrees with the sums', async () => {
  const { db } = service.service;
  const click = (created_at: string, platform: string | null, version: string | null = null) =>
    db.insert('downloads', { created_at, platform, version, source: 'hero', locale: 'de' });
  click(NOW.toISOString(), 'mac', '2.0');
  click(local(9, 23), 'windows', '2.0');
  click(local(9, 0), 'windows');
  click(local(8), null);
  click(local(1), 'linux-deb');

  const { body } = await root.get('/metrics/download?days=3');
  expect(body).toEqual({
    byDay: [
      { day: '2026-03-08', platform: 'unknown', clicks: 1 },
      { day: '2026-03-09', platform: 'windows', clicks: 2 },
      { day: '2026-03-10', platform: 'mac', clicks: 1 },
    ],
    total: 4,
    lifetime: 5,
    firstDay: '2026-03-01',
    byPlatform: [
      { value: 'windows', clicks: 2 },
      { value: 'mac', clicks: 1 },
      { value: 'unknown', clicks: 1 },
    ],
    byVersion: [{ value: '2.0', clicks: 2 }],
    byLocale: [{ value: 'de', clicks: 4 }],
    bySource: [{ value: 'hero', clicks: 4 }],
  });
  const records = async (query: string) =>
    (await root.get(`/metrics/download/records?page=0&pageSize=1&sort=created_at&${query}`)).body;
  expect(await records('direction=asc&day=2026-03-09')).toMatchObject({
    total: 2,
    rows: [{ created_at: local(9, 0), platform: 'windows', os_version: null }],
  });
  expect(await records('direction=desc&platform=unknown')).toMatchObject({ total: 1 });
});

test('what people say when they leave can be searched, sorted and thrown away', async () => {
  const path = '/secured/admin/uninstall-feedback';
  const said = (feedback_text: string, rating: number) =>
    service.service.db.insert('uninstall_feedback', {
      feedback_source: 'uninstall',
      reason_codes: 'bugs, other',
      rating,
      feedback_text,
      created_at: local(rating),
    });
  said('100% too slow', 2);
  const id = said('Lovely, but no', 5);
  said('Nothing', 1);
  const found = async (query: string) => (await root.get(`${path}?${query}`)).data;
  expect(await found('q=0%25')).toMatchObject([{ feedback_text: '100% too slow', rating: 2 }]);
  expect(await found('orderBy=rating&orderDirection=asc&page=1&pageSize=2')).toMatchObject([{ id }]);
  await root.delete(`${path}/${id}`);
  expect(await found('q=BUGS')).toHaveLength(2);
  expect((await (await service.signUp('ann')).get(path)).status).toBe(403);
});
