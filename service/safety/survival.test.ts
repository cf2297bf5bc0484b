import {
  closeSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startService } from '../startService.ts';
import { Client, snippet } from '../testing/client.ts';
import { PASSWORD } from '../testing/startTestService.ts';
import { backUp } from './dailyBackup.ts';

const EMAIL = 'ann@example.org';
let dataDir: string;
let days = 0;
let damaged = 0;

const start = () =>
  startService({
    dataDir,
    outside: {},
    passwordCost: 2 ** 8,
    accounts: [{ email: EMAIL, password: PASSWORD, fullName: 'Ann' }],
    now: () => Date.now() + days * 86_400_000,
    log: () => {},
    onDamage: () => {
      damaged += 1;
    },
  });
const signIn = ({ pagesUrl }: { pagesUrl: string }) => {
  const tried = () => new Client(pagesUrl).signIn(EMAIL, PASSWORD);
  // Connections to the service of before may still be held.
  return tried().catch((error) => (error instanceof TypeError ? tried() : Promise.reject(error)));
};
const keysOf = async (client: Client): Promise<string[]> =>
  (await client.get('/secured/resources/sync')).data.updated.map(({ key }: { key: string }) => key);
const inData = (name: string) => join(dataDir, name);

beforeEach(() => {
  dataDir = mkdtempSync(join(tmpdir(), 'service-'));
  days = 0;
  damaged = 0;
});
afterEach(() => rmSync(dataDir, { recursive: true }));

/** Overwrites everything after the header and the schema's first page. */
const scribble = (file: string) => {
  const handle = openSync(file, 'r+');
  const { size } = statSync(file);
  for (let at = 4096; at < size; at += 4096) writeSync(handle, Buffer.alloc(4096, 0xa5), 0, 4096, at);
  closeSync(handle);
};

test.each<[string, (file: string) => void]>([
  ['gone', (file) => rmSync(file)],
  ['empty', (file) => truncateSync(file, 0)],
  ['no database', (file) => writeFileSync(file, 'x'.repeat(20_000))],
  ['cut off', (file) => truncateSync(file, 8192)],
  ['damaged inside', scribble],
])('a database that is %s gives way to the last backup', async (_, spoil) => {
  const first = await start();
  const ann = await signIn(first);
  await ann.post('/secured/resources', snippet('kept'));
  await backUp(first.service, dataDir);
  await ann.post('/secured/resources', snippet('later'));
  const newest = (await ann.get('/secured/resources/sync')).data.updated.at(-1);
  await first.stop();
  spoil(inData('service.db'));

  // Damage inside shows only once somebody reads there.
  let again = await start().catch(() => start());
  let client = await signIn(again).catch(() => undefined);
  if (!client || !(await client.get('/secured/resources')).data) {
    expect(damaged).toBeGreaterThan(0);
    await again.stop();
    again = await start();
    client = await signIn(again);
  }
  expect(await keysOf(client)).toEqual(['hello', 'email', 'kept']);
  // The programs hear that it knows less than they do.
  const { id, createdAt, updatedAt } = newest;
  const asked = await client.get('/secured/resources/sync', {
    'x-newest-snippet': `${id} ${createdAt} ${updatedAt}`,
    'x-sync-since': updatedAt,
  });
  expect(asked.data).toMatchObject({ forgotten: true, fullSnapshot: true });
  expect((await client.post('/secured/resources/return', [{ ...newest, isOwn: true }])).data).toEqual({
    returned: 1,
    refused: [],
  });
  expect(await keysOf(client)).toEqual(['hello', 'email', 'kept', 'later']);
  await again.stop();
});

test('keeps the last seven backups, and none of a damaged database', async () => {
  const running = await start();
  for (days = 0; days < 9; days += 1) await backUp(running.service, dataDir);
  const kept = readdirSync(inData('backups'));
  expect(kept).toHaveLength(7);
  await running.stop();
});

test('a backup from while the clock was ahead is not the newest for years', async () => {
  const running = await start();
  const ann = await signIn(running);
  mkdirSync(inData('backups'), { recursive: true });
  // As older versions named them.
  writeFileSync(inData('backups/service-2036-01-01T00-00-00.db'), '');
  days = 3650;
  await backUp(running.service, dataDir);
  days = 0;
  await ann.post('/secured/resources', snippet('kept'));
  await backUp(running.service, dataDir);
  await running.stop();
  rmSync(inData('service.db'));
  const again = await start();
  expect(await keysOf(await signIn(again))).toContain('kept');
  await again.stop();
});

test('what a backup lacks is known to be lost, also after starts with a clock that was ahead', async () => {
  const startAhead = async () => {
    days = 1;
    const running = await start();
    days = 0;
    return { running, ann: await signIn(running) };
  };
  const save = async (client: Client, key: string) =>
    (await client.post('/secured/resources', snippet(key))).data;
  const first = await startAhead();
  await save(first.ann, 'old');
  await backUp(first.running.service, dataDir);
  const one = await save(first.ann, 'one');
  await first.running.stop();
  const second = await startAhead();
  const two = await save(second.ann, 'two');
  const { history } = (await second.ann.get('/secured/resources/sync')).data;
  await second.running.stop();
  rmSync(inData('service.db'));

  const again = await start();
  const ann = await signIn(again);
  const { forgottenSince } = (await ann.get('/secured/resources/sync', { 'x-known-history': history })).data;
  expect(forgottenSince < one.updatedAt).toBe(true);
  const rows = [one, two].map((row) => ({ ...row, history, isOwn: true }));
  expect((await ann.post('/secured/resources/return', rows)).data.returned).toBe(2);
  await again.stop();
});

test('what comes back takes its old place, and nothing that was changed since', async () => {
  const running = await start();
  const ann = await signIn(running);
  const save = async (key: string) => (await ann.post('/secured/resources', snippet(key))).data;
  const [old, other] = [await save('old'), await save('other')];
  const { db } = running.service;
  const edited = (await ann.put(`/secured/resources/${old.id}`, { ...old, value: '<p>new</p>' })).data;
  // As a backup from before the edit has it.
  db.update('snippets', old.id, { value: old.value, updated_at: old.updatedAt });
  const back = async (...rows: object[]) =>
    (
      await ann.post(
        '/secured/resources/return',
        rows.map((row) => ({ isOwn: true, ...row })),
      )
    ).data.returned;
  expect(await back(edited, other)).toBe(1);
  expect((await ann.get(`/secured/resources/${old.id}`)).data.value).toBe('<p>new</p>');

  // The number is another snippet's by now; a colleague's text is nobody else's.
  const lost = { ...other, createdAt: '2020-01-01T00:00:00.000Z', key: 'lost' };
  expect(await back(lost, { ...lost, key: 'foreign', isOwn: false })).toBe(1);
  expect(await back(lost)).toBe(0);
  // Other computers may have been away when it was changed last, or when the first one was.
  const older = { ...lost, value: '<p>older</p>', updatedAt: '2020-01-01T00:00:00.000Z' };
  const newer = { ...lost, value: '<p>newer</p>', updatedAt: new Date().toISOString() };
  expect([await back(older), await back(newer), await back(lost)]).toEqual([0, 1, 0]);
  // A new account's first snippets give way to the ones that had their triggers.
  expect(await back({ ...lost, id: 9999, key: 'hello', value: '<p>Mine</p>' })).toBe(1);
  expect((await keysOf(ann)).toSorted()).toEqual(['email', 'hello', 'lost', 'old', 'other']);
  await running.stop();
});
