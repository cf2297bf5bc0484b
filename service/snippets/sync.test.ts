import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, snippet } from '../testing/client.ts';
import { startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let clockOffset = 0;

beforeAll(async () => {
  service = await startTestService({ now: () => Date.now() + clockOffset });
});
afterAll(() => service.stop());

/** One that is older than any step of the clock. */
const signUpLongAgo = async (name: string) => {
  const client = await service.signUp(name);
  service.service.db.update('accounts', client.id, { created_at: '2026-01-01T00:00:00.000Z' });
  return client;
};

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

test('a program that follows another one’s 1,000 snippets ends with the library of a fresh one', async () => {
  const ann = await signUpLongAgo('busy');
  const elsewhere = await service.signIn(ann.email);
  const copy = follow(elsewhere);
  const ids: number[] = [];
  // Fixed, so that a failure can be run again.
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  const write = async () => {
    while (ids.length < 1000) {
      const id = ids[random(ids.length || 1)];
      const action = id === undefined ? 0 : random(9);
      if (action <= 4) ids.push((await ann.post('/secured/resources', snippet(`k${random(1e6)}`))).data.id);
      else if (action === 5) await ann.put(`/secured/resources/${id}`, snippet(`k${random(1e6)}`));
      else if (action === 6) await ann.delete(`/secured/resources/${id}`);
      else if (action === 7) await ann.post(`/secured/resources-restore/${id}`, {});
      else await ann.delete(`/secured/delete-multiple-resources?resourceIds=${id}`);
      // Computers set their clocks, also back.
      if (random(50) === 0) clockOffset = -random(600_000);
    }
  };
  let writing = true;
  const sync = async () => {
    while (writing) await copy.sync();
  };
  const syncing = sync();
  await Promise.all([write(), write(), write()]);
  writing = false;
  await syncing;

  const { fullSnapshot } = await copy.sync();
  const fresh = follow(ann);
  await fresh.sync();
  expect(fullSnapshot).toBe(false);
  expect(fresh.rows.size).toBeGreaterThan(500);
  expect([...copy.rows].sort(([a], [b]) => a - b)).toEqual([...fresh.rows]);
  clockOffset = 0;
}, 180_000);

test('a time that this account never got from the server brings the whole library', async () => {
  const ann = await service.signUp('clock');
  const since = async (time: number) =>
    (await ann.get(`/secured/resources/sync?since=${new Date(time).toISOString()}`)).data.fullSnapshot;
  expect(await since(Date.now())).toBe(false);
  expect(await since(Date.now() + 60_000)).toBe(true);
  expect(await since(0)).toBe(true);
  expect((await ann.get('/secured/resources/sync?since=yesterday')).data.fullSnapshot).toBe(true);
});

test('after the clock was set back a program learns the new time, and still of every change', async () => {
  const ann = await signUpLongAgo('back');
  const copy = follow(ann);
  await copy.sync();
  clockOffset = -7_200_000;
  for (const key of ['one', 'two']) {
    const { id } = (await ann.post('/secured/resources', snippet(key))).data;
    const { serverTime, fullSnapshot } = await copy.sync();
    expect(Math.abs(Date.parse(serverTime) - Date.now() - clockOffset)).toBeLessThan(60_000);
    expect([fullSnapshot, copy.rows.has(id)]).toEqual([false, true]);
  }
  clockOffset = 0;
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

test('a library comes page by page, also when it changes meanwhile and a page is asked for again', async () => {
  const ann = await signUpLongAgo('pages');
  const value = 'x'.repeat(90_000);
  const add = async (key: string) => (await ann.post('/secured/resources', snippet(key, { value }))).data.id;
  const ids: number[] = [];
  for (let count = 0; count < 30; count += 1) ids.push(await add(`p${count}`));

  const held = new Set<number>([ids[3]! - 0.5]);
  let since = '';
  let pages = 0;
  const next = async () => {
    const { data } = await ann.get(
      '/secured/resources/sync?pages=true',
      since ? { 'x-sync-since': since } : {},
    );
    const { after = 0, upTo = Infinity, updated, deletedIds, fullSnapshot } = data;
    if (fullSnapshot) for (const id of held) if (id > after && id <= upTo) held.delete(id);
    for (const id of deletedIds) held.delete(id);
    for (const { id } of updated) held.add(id);
    pages += 1;
    return data;
  };
  since = (await next()).next;
  expect(held.size).toBeLessThan(20);
  await ann.delete(`/secured/resources/${ids[0]}`);
  await ann.delete(`/secured/resources/${ids[20]}`);
  ids.push(await add('late'));
  // The answer got lost.
  await next();
  for (;;) {
    const data = await next();
    since = data.next ?? data.serverTime;
    if (!data.next) break;
  }
  expect(pages).toBeGreaterThan(3);
  const delta = await next();
  expect(delta).toMatchObject({ fullSnapshot: false, deletedIds: expect.arrayContaining([ids[0]]) });
  const all = (await ann.get('/secured/resources/sync')).data.updated.map(({ id }: { id: number }) => id);
  expect([...held].sort((a, b) => a - b)).toEqual(all);
});
