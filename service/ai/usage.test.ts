import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { Client } from '../testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';
import { poolFor, type Run, settleFailure, settleRun } from './credits.ts';

let service: TestService;
let ann: Client;
let clock = 0;

beforeAll(async () => {
  service = await startTestService({
    charges: true,
    now: () => clock || Date.now(),
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  ann = await service.signUp('ann');
});
afterAll(() => service.stop());
beforeEach(() => {
  clock = 0;
  service.service.db.change('DELETE FROM ai_usage');
  service.service.db.change('UPDATE accounts SET ai_credits = 100, ai_speech_credits = 100');
});

const ran = (time: string, price: number, run: Partial<Run> = {}, client = ann) => {
  clock = Date.parse(time);
  const pool = poolFor(service.service, client.id, 'user');
  const kind = run.featureType === 'whisper' ? 'speech' : 'ai';
  const { usageId } = settleRun(
    service.service,
    pool,
    kind,
    { featureType: 'ai_command', status: 'completed', ...run },
    price,
  );
  clock = 0;
  return usageId;
};
const list = async (query: string) => {
  const { body, headers } = await ann.get(`/secured/ai-usage/my-usage?${query}`);
  const ids = (body.data as { id: number }[]).map(({ id }) => id);
  return { ids, body, total: headers.get('x-total-count') };
};

test('a list that is read piece by piece holds each run once, also when runs come and go meanwhile', async () => {
  // Three at the same moment: a page ends between them.
  const ids = ['01', '02', '02', '02', '03'].map((day) => ran(`2026-05-${day}T10:00:00Z`, 1));
  const newestFirst = ids.toReversed();
  const first = await list('page=1&pageSize=2');
  expect(first).toMatchObject({ ids: newestFirst.slice(0, 2), total: '5' });
  expect(first.body.pagination).toMatchObject({ keyset: true, hasMore: true, total: 5 });

  ran('2026-05-04T10:00:00Z', 1);
  await ann.delete(`/secured/ai-usage/my-usage/${newestFirst[0]}`);
  const cursor = encodeURIComponent(`2026-05-02T10:00:00.000Z|${newestFirst[1]}`);
  const second = await list(`page=2&pageSize=10&cursor=${cursor}`);
  expect(second).toMatchObject({ ids: newestFirst.slice(2), total: '5' });
  expect(second.body.pagination.hasMore).toBe(false);
  expect((await list(`pageSize=10&sortOrder=ASC&cursor=${cursor}`)).ids).toHaveLength(1);
  expect((await ann.get('/secured/ai-usage/my-usage?cursor=now|x')).status).toBe(400);
});

test('filters narrow the list and the sums alike; a deleted run leaves both, and brings no credits back', async () => {
  ran('2026-05-01T10:00:00Z', 2.5);
  const chat = ran('2026-05-02T10:00:00Z', 4, { featureType: 'ai_chat' });
  ran('2026-05-02T11:00:00Z', 0, { status: 'failed', errorType: 'TIMEOUT' });
  const spoken = ran('2026-05-03T10:00:00Z', 1.5, { featureType: 'whisper' });
  const stats = async (query = '') => (await ann.get(`/secured/ai-usage/my-stats?${query}`)).data;

  expect((await list('startDate=2026-05-02T00:00:00%2B02:00&status=completed')).ids).toEqual([spoken, chat]);
  expect((await list('feature=ai_command&status=failed')).body.data).toMatchObject([
    { status: 'failed', error_occurred: true, ai_credits_consumed: null },
  ]);
  expect(await stats()).toEqual([{ session_count: 4, total_speech_credits: 1.5, total_ai_credits: 6.5 }]);
  expect(await stats('feature=ai_chat')).toMatchObject([{ session_count: 1, total_ai_credits: 4 }]);
  expect(await stats('startDate=2027-01-01')).toEqual([
    { session_count: 0, total_speech_credits: 0, total_ai_credits: 0 },
  ]);

  expect((await ann.delete(`/secured/ai-usage/my-usage/${chat}`)).body).toEqual({ success: true });
  expect(await stats()).toMatchObject([{ session_count: 3, total_ai_credits: 2.5 }]);
  expect((await ann.get(`/secured/users/${ann.id}/credits`)).data.aiCredits).toBe(93.5);
});

test('administrators see the runs of all, with who ran them and what is left, and what has failed', async () => {
  const root = await service.signIn('root@example.org');
  const bob = await service.signUp('bob');
  const enhanced = ran('2026-05-01T10:00:00Z', 10, { commandSource: 'enhance' });
  const spoken = ran('2026-05-02T10:00:00Z', 3, { featureType: 'whisper' }, bob);
  const usage = async (query: string) => (await root.get(`/secured/admin/ai-usage?${query}`)).body;

  expect(await usage('page=1&pageSize=1&sortField=remaining_credits_at_time&sortOrder=asc')).toMatchObject({
    totalCount: 2,
    data: [
      {
        id: enhanced,
        feature_type: 'ai_enhance',
        remaining_credits_at_time: 90,
        user_email: 'ann@example.org',
        user_name: 'ann Example',
        user_ai_credits_now: 90,
      },
    ],
  });
  for (const query of [
    `targetUserId=${bob.id}`,
    'feature=whisper',
    'startDate=2026-05-02&dateFilterType=updated_at',
    'page=2&pageSize=1&sortField=created_at&sortOrder=asc',
  ])
    expect((await usage(query)).data, query).toMatchObject([{ id: spoken }]);
  expect((await usage('unconfirmedOnly=1')).data).toEqual([]);
  expect((await usage('feature=ai_command')).data).toEqual([]);

  const pool = poolFor(service.service, bob.id, 'user');
  const call = { service: service.service, hungUp: new AbortController().signal };
  settleFailure(call, pool, 'ai', { featureType: 'ai_chat' }, new Error('private details'));
  const errors = async (query: string) => (await root.get(`/secured/admin/ai-errors${query}`)).data;
  const [error] = await errors('?q=failed&email=BOB&code=server&sortBy=code&sortOrder=asc');
  expect(error).toMatchObject({ user_id: bob.id, email: 'bob@example.org', code: 'SERVER_ERROR' });
  expect(error.message).not.toContain('private');
  expect(await errors(`/by-user/${bob.id}`)).toHaveLength(1);
  expect(await errors(`/by-user/${ann.id}`)).toEqual([]);
  await root.delete(`/secured/admin/ai-errors/${error.id}`);
  expect(await errors('')).toEqual([]);
});
