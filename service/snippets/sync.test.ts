import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, snippet } from '../testing/client.ts';
import { startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.stop());

/** Keeps a copy of the library as a program does. */
const follow = (client: Client) => {
  const rows = new Map<number, object>();
  let since = '';
  return {
    rows,
    sync: async () => {
      const { data } = await client.get(`/secured/resources/sync${since && `?since=${since}`}`);
      if (data.fullSnapshot) rows.clear();
      for (const id of data.deletedIds) rows.delete(id);
      for (const row of data.updated) rows.set(row.id, row);
      since = data.serverTime;
      return data;
    },
  };
};

test('a program that follows 1,000 random changes ends with the library of a fresh one', async () => {
  const ann = await service.signUp('busy');
  const copy = follow(ann);
  await copy.sync();
  const ids: number[] = [];
  // Fixed, so that a failure can be run again.
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  for (let step = 0; step < 1000; step += 1) {
    const id = ids[random(ids.length || 1)];
    const action = id === undefined ? 0 : random(6);
    if (action <= 1) ids.push((await ann.post('/secured/resources', snippet(`k${step}`))).data.id);
    else if (action === 2) await ann.put(`/secured/resources/${id}`, snippet(`k${step}`));
    else if (action === 3) await ann.delete(`/secured/resources/${id}`);
    else if (action === 4) await ann.post(`/secured/resources-restore/${id}`, {});
    else await ann.delete(`/secured/delete-multiple-resources?resourceIds=${id}`);
    if (random(20) === 0) await copy.sync();
  }
  await copy.sync();
  const fresh = follow(ann);
  await fresh.sync();
  expect(fresh.rows.size).toBeGreaterThan(50);
  expect([...copy.rows].sort(([a], [b]) => a - b)).toEqual([...fresh.rows]);
}, 60_000);

test('a time that this account never got from the server brings the whole library', async () => {
  const ann = await service.signUp('clock');
  const since = async (time: number) =>
    (await ann.get(`/secured/resources/sync?since=${new Date(time).toISOString()}`)).data.fullSnapshot;
  expect(await since(Date.now())).toBe(false);
  expect(await since(Date.now() + 60_000)).toBe(true);
  expect(await since(0)).toBe(true);
  expect((await ann.get('/secured/resources/sync?since=yesterday')).data.fullSnapshot).toBe(true);
});

test('an emptied library says that it is meant to be empty', async () => {
  const ann = await service.signUp('empty');
  for (const { id } of (await ann.get('/secured/resources')).data)
    await ann.delete(`/secured/resources/${id}`);
  expect((await ann.get('/secured/resources/sync')).data).toMatchObject({
    updated: [],
    fullSnapshot: true,
    scopesRestricted: true,
  });
});
