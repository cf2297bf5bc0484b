/** What administrators read must be what happened: many runs, counted here once more. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { poolFor, type Run, settleFailure, settleRun } from '../ai/credits.ts';
import { Problem } from '../problem.ts';
import type { Client } from '../testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let root: Client;
let clock = Date.parse('2026-03-01T00:00:00Z');

beforeAll(async () => {
  service = await startTestService({
    now: () => clock,
    charges: true,
    accessTokenSeconds: 1e9,
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  root = await service.signIn('root@example.org');
});
afterAll(() => service.stop());

const FEATURES = ['whisper', 'ai_chat', 'ai_command', 'ai_enhance'] as const;
const RUNS = 5000;
const ERRORS = 300;
const STEP_MS = 7 * 60_000;

interface Kept {
  userId: number;
  feature: string;
  at: string;
  price: number;
}

test('5,000 runs and 300 errors: totals, filters, days and the last page agree', async () => {
  const people = [await service.signUp('ann'), await service.signUp('bob'), await service.signUp('cem')];
  service.service.db.change('UPDATE accounts SET ai_credits = 1e6, ai_speech_credits = 1e6');
  service.service.db.change('UPDATE accounts SET is_active = 0 WHERE id = ?', people[2]!.id);
  const kept: Kept[] = [];
  for (let n = 0; n < RUNS; n += 1) {
    const feature = FEATURES[n % 4]!;
    const { id } = people[n % 3]!;
    const price = (n % 9) + 0.25;
    const run: Run = {
      featureType: feature === 'ai_enhance' ? 'ai_command' : feature,
      commandSource: feature === 'ai_enhance' ? 'enhance' : null,
      status: 'completed',
    };
    const pool = poolFor(service.service, id, 'user');
    settleRun(service.service, pool, feature === 'whisper' ? 'speech' : 'ai', run, price);
    kept.push({ userId: id, feature, at: new Date(clock).toISOString(), price });
    clock += STEP_MS;
  }

  const read = async (filters: Record<string, string>) => {
    const all: Record<string, string | number | null>[] = [];
    for (let page = 1; ; page += 1) {
      const query = new URLSearchParams({ page: String(page), pageSize: '100', ...filters });
      const { body, headers } = await root.get(`/secured/admin/ai-usage?${query}`);
      expect(headers.get('x-total-count')).toBe(String(body.totalCount));
      all.push(...body.data);
      if (body.data.length < 100) return { all, total: body.totalCount };
    }
  };
  const sum = (numbers: number[]) => numbers.reduce((before, next) => before + next, 0);
  // A day in Tokyo, as its administrator's window asks for it.
  const day = { startDate: '2026-03-04T15:00:00.000Z', endDate: '2026-03-05T14:59:59.999Z' };
  const cases: [filters: Record<string, string>, belongs: (run: Kept) => boolean][] = [
    [{}, () => true],
    [{ feature: 'ai_enhance' }, ({ feature }) => feature === 'ai_enhance'],
    [{ feature: 'ai_command' }, ({ feature }) => feature === 'ai_command'],
    [{ targetUserId: String(people[1]!.id) }, ({ userId }) => userId === people[1]!.id],
    [{ unconfirmedOnly: '1' }, ({ userId }) => userId === people[2]!.id],
    [day, ({ at }) => at >= day.startDate && at <= day.endDate],
    [
      { ...day, feature: 'whisper', targetUserId: String(people[0]!.id) },
      ({ at, feature, userId }) =>
        at >= day.startDate && at <= day.endDate && feature === 'whisper' && userId === people[0]!.id,
    ],
  ];
  for (const [filters, belongs] of cases) {
    const expected = kept.filter(belongs);
    const { all, total } = await read(filters);
    expect([total, all.length, new Set(all.map(({ id }) => id)).size]).toEqual(
      Array(3).fill(expected.length),
    );
    const paid = all.map((row) => Number(row.ai_credits_consumed) + Number(row.ai_speech_credits_consumed));
    expect(sum(paid)).toBeCloseTo(sum(expected.map(({ price }) => price)), 4);
    expect(all.map((row) => row.created_at)).toEqual(expected.map(({ at }) => at).toReversed());
  }

  for (let n = 0; n < ERRORS; n += 1) {
    const pool = poolFor(service.service, people[n % 3]!.id, 'user');
    const code = n % 5 ? 'OUTSIDE_FAILED' : 'RATE_LIMITED';
    const call = { service: service.service, hungUp: new AbortController().signal };
    const run = { featureType: 'ai_chat' as const };
    settleFailure(call, pool, 'ai', run, new Problem(502, code, `Failure ${n}`));
  }
  const errors = async (query: string) => {
    const { data, headers } = await root.get(`/secured/admin/ai-errors?pageSize=25&${query}`);
    return [Number(headers.get('x-total-count')), data.length];
  };
  expect(await errors('page=11')).toEqual([ERRORS, 25]);
  expect(await errors('page=2&code=rate')).toEqual([60, 10]);
  expect(await errors(`page=0&code=rate&userId=${people[0]!.id}`)).toEqual([20, 20]);
  expect(await errors('page=0&email=bob@&q=failure 1')).toEqual([39, 25]);
});

test('50 newcomers, in every stage: the funnel and the counts know each of them', async () => {
  const before = (await root.get('/secured/admin/onboarding-funnel')).data;
  const counted = (await root.get('/secured/admin/execution-count')).data.personal.totalResourcesSuccess;
  const stages = { tutorialDone: 0, activated: 0, tutorialNeverExpanded: 0, expansions: 0 };
  for (let n = 0; n < 50; n += 1) {
    const newcomer = await service.signUp(`new${n}`);
    const [isDone, demos, real] = [n % 2 === 0, n % 3, n % 5 === 0 ? 2 : 0];
    if (isDone) await newcomer.patch(`/secured/users/${newcomer.id}`, { resourcesTutorial: true });
    for (let demo = 0; demo < demos; demo += 1)
      await newcomer.post('/secured/statistics/increment', { resources_success: true, demo: true });
    for (let time = 0; time < real; time += 1)
      await newcomer.post('/secured/statistics/increment', { resources_success: true });
    stages.tutorialDone += Number(isDone);
    stages.activated += Number(real > 0);
    stages.tutorialNeverExpanded += Number(isDone && !real);
    stages.expansions += demos + real;
  }
  const { expansions, ...funnel } = stages;
  expect((await root.get('/secured/admin/onboarding-funnel')).data).toEqual({
    totalUsers: before.totalUsers + 50,
    tutorialDone: before.tutorialDone + funnel.tutorialDone,
    activated: before.activated + funnel.activated,
    tutorialNeverExpanded: before.tutorialNeverExpanded + funnel.tutorialNeverExpanded,
  });
  expect((await root.get('/secured/admin/execution-count')).data.personal.totalResourcesSuccess).toBe(
    counted + expansions,
  );
});
