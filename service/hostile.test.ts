import { once } from 'node:events';
import { connect } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { hashPassword, PASSWORD_COST } from './accounts/passwords.ts';
import { Client, snippet } from './testing/client.ts';
import { type ModelEndpoint, startModelEndpoint } from './testing/modelEndpoint.ts';
import { startTestService, type TestService } from './testing/startTestService.ts';

let model: ModelEndpoint;
let service: TestService;
let ann: Client;

beforeAll(async () => {
  model = await startModelEndpoint(() => 'x');
  service = await startTestService({ outside: model.outside });
  ann = await service.signUp('ann');
});
afterAll(async () => {
  await service.stop();
  await model.stop();
});

const run = (content: string, more: object = {}) =>
  ann.post('/secured/ai/run-command', { command: 'Correct it', content, type: 'text', ...more });

const requests: Record<string, () => Promise<unknown>> = {
  'the report of an error whose place is a long row of blanks': () =>
    new Client(service.url).post('/error-messages', { value: { stack: `at ${' '.repeat(250_000)}` } }),
  'an AI command for two words with a megabyte of blanks between them': () => run(`a${' '.repeat(900_000)}a`),
  '50,000 pieces for AI that never end': () => {
    model.answer = () => '[S0]'.repeat(50_000);
    return run('[S0]'.repeat(50_000), { useSegmentation: true });
  },
  'ten million empty lists': () => ann.post('/secured/resources', `[${'[],'.repeat(10_000_000)}[]]`),
  'a form of a million fields': () =>
    ann.send('POST', '/secured/resources', 'a&'.repeat(1_000_000), {
      'content-type': 'application/x-www-form-urlencoded',
    }),
};

// Of the processor, not by the clock: these tests run beside others.
test.each(Object.entries(requests))('%s takes less than two seconds', async (_, send) => {
  const before = process.threadCpuUsage().user;
  await send();
  expect((process.threadCpuUsage().user - before) / 1000).toBeLessThan(2000);
});

test('a lost snippet comes back without a look at the pictures that share its trigger', async () => {
  const eve = await service.signUp('eve');
  for (let n = 0; n < 20; n += 1) await eve.post('/secured/resources', snippet('same'));
  service.service.db.change("UPDATE snippets SET value = hex(zeroblob(2000000 + id)) WHERE key = 'same'");
  const at = new Date(0).toISOString();
  const lost = Array.from({ length: 100 }, (_, n) => ({
    ...snippet('same', { value: `<p>${n}</p>` }),
    ...{ id: 1_000_000 + n, createdAt: at, updatedAt: at, isOwn: true },
  }));
  const before = process.threadCpuUsage();
  expect((await eve.post('/secured/resources/return', lost)).data.returned).toBe(100);
  const { user, system } = process.threadCpuUsage(before);
  expect((user + system) / 1000).toBeLessThan(2000);
});

test('others are served while a long library is searched', async () => {
  const text = 'Größe und Maß '.repeat(7000);
  for (let n = 0; n < 40; n += 1) await ann.post('/secured/resources', snippet(`long${n}`, { value: text }));
  let served = 0;
  let isSearching = true;
  const search = ann.get('/secured/resources?all=true&q=nirgends&pageSize=10').finally(() => {
    isSearching = false;
  });
  while (isSearching) {
    await new Client(service.url).get('/auth/offers');
    served += 1;
  }
  const { data, headers } = await search;
  expect([data.length, headers.get('x-total-count')]).toEqual([0, '0']);
  expect(served).toBeGreaterThan(3);
  const found = await ann.get('/secured/resources?all=true&q=grö&pageSize=10');
  expect([found.data.length, found.headers.get('x-total-count')]).toEqual([10, '40']);
  expect((await ann.get('/secured/resources-count?all=true&q=LONG39')).data).toBe(1);
});

test('others are served between the messages that one sends at once', async () => {
  const socket = new WebSocket(`${service.url.replace('http', 'ws')}/whisper`, ['bearer', ann.accessToken]);
  await once(socket, 'open');
  let answers = 0;
  socket.onmessage = () => {
    answers += 1;
  };
  for (let n = 0; n < 2000; n += 1) socket.send('{"type":"ping"}');
  await new Client(service.url).get('/auth/offers');
  expect(answers).toBeLessThan(1000);
  await expect.poll(() => answers).toBe(2000);
  socket.close();
});

test('a session is renewed while many passwords are checked', async () => {
  let checked = 0;
  const checks = Array.from({ length: 24 }, async () => {
    await hashPassword('any', PASSWORD_COST);
    checked += 1;
  });
  await ann.renew();
  expect(checked).toBeLessThan(16);
  await Promise.all(checks);
});

test('of a list that is longer than the memory each snippet is read when it is its turn', async () => {
  const bob = await service.signUp('bob');
  const value = `<p><img src="data:image/png;base64,${'A'.repeat(4_000_000)}"></p>`;
  const ids: number[] = [];
  for (let n = 0; n < 8; n += 1)
    ids.push((await bob.post('/secured/resources', snippet(`photo${n}`, { value }))).data.id);
  const answer = await fetch(`${service.url}/api/v1/secured/resources?orderDirection=asc`, {
    headers: { authorization: `Bearer ${bob.accessToken}` },
  });
  // Nobody has fetched the list yet.
  await bob.delete(`/secured/resources/${ids.at(-1)}`);
  const { data } = (await answer.json()) as { data: { id: number }[] };
  expect(data.map(({ id }) => id).slice(-2)).toEqual(ids.slice(5, 7));
});

test('whoever asks for another protocol and is refused is cut off, and keeps nobody from ending the service', async () => {
  const other = await startTestService();
  for (const line of ['GET /whisper', 'GET /%zz', 'POST /api/v1/auth']) {
    const socket = connect(other.port, '127.0.0.1');
    socket.on('error', () => {});
    socket.resume();
    socket.write(
      `${line} HTTP/1.1\r\nhost: 127.0.0.1:${other.port}\r\nconnection: upgrade\r\nupgrade: websocket\r\ncontent-length: 9\r\n\r\n`,
    );
    await once(socket, 'close');
  }
  await other.stop();
});
