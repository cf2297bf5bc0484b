import { type IncomingMessage, request } from 'node:http';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { routes } from './routes.ts';
import { Client, snippet } from './testing/client.ts';
import { PASSWORD, startTestService, type TestService } from './testing/startTestService.ts';

let service: TestService;
let ann: Client;
const logged: string[] = [];
let disturbance: { delayMs?: number; status?: number; drop?: boolean } | undefined;

beforeAll(async () => {
  service = await startTestService({ log: (line) => logged.push(line), disturb: () => disturbance });
  ann = await service.signUp('ann');
});
afterAll(() => service.stop());

const ids = ['1', 'x', '-1', '99999999999999999999', '%00', "1' OR 1=1"];

const nonsense: [string, string][] = [
  ['nothing', ''],
  ['broken JSON', '{"name": "x"'],
  ['a list', '[1, null, {"id": "x"}]'],
  ['a number', '7'],
  ['null', 'null'],
  [
    'wrong types',
    JSON.stringify(
      Object.fromEntries(
        'id email password newPassword fullName name key value type triggersState settings resourceKeyIdentifier'
          .split(' ')
          .map((field, index) => [field, [{ a: 1 }, [], 12.5, true][index % 4]]),
      ),
    ),
  ],
];

test.each(nonsense)('%s in any request is refused in plain words, never with a fault', async (_, body) => {
  // The sign-in itself must survive the round.
  const tried = routes.filter(({ path }) => !/sse|logout/.test(path));
  for (const { method, path } of tried)
    for (const id of path.includes(':') && !body ? ids : ['1']) {
      const address = path.replace(/:\w+/, encodeURIComponent(id));
      const reply = await ann.send(method, address, method === 'GET' ? undefined : body);
      const seen = `${method} ${address} answered ${reply.status} ${JSON.stringify(reply.body).slice(0, 200)}`;
      expect(reply.status === 501 || reply.status < 500, seen).toBe(true);
      if (path.startsWith('/secured/users/')) expect(reply.status, seen).not.toBe(404);
      // What the links in mails open is read in a browser.
      if (path.startsWith('/account/') && typeof reply.body === 'string')
        expect(reply.body, seen).toContain('<h1>');
      else if (reply.status >= 400)
        expect(reply.body, seen).toEqual({
          code: expect.any(String),
          message: expect.stringMatching(/^[A-Z"].+\.$/),
        });
    }
  expect(logged).toEqual([]);
});

test('what no window sends is refused too: endless nesting, broken addresses, a page beyond all numbers', async () => {
  const deep = `{"value":{"a":${'['.repeat(100_000)}${']'.repeat(100_000)}}}`;
  expect((await ann.post('/error-messages', deep)).code).toBe('INVALID_INPUT');
  expect((await ann.patch(`/secured/users/${ann.id}`, deep)).code).toBe('INVALID_INPUT');
  for (const address of ['/secured/resources/%zz', `/secured/users/${'x'.repeat(200)}`])
    expect((await ann.get(address)).code, address).toBe('INVALID_INPUT');
  const last = Number.MAX_SAFE_INTEGER;
  expect((await ann.get(`/secured/resources?page=${last}&pageSize=${last}`)).data).toEqual([]);
  expect(logged).toEqual([]);
});

test('no answer stays in the cache of the browser', async () => {
  for (const path of ['/secured/resources', `/secured/users/${ann.id}`, '/nowhere'])
    expect((await ann.get(path)).headers.get('cache-control'), path).toBe('no-store');
});

test('a long text full of "<" keeps nobody waiting', async () => {
  const value = '<'.repeat(300_000);
  expect((await ann.post('/secured/resources', snippet('signs', { value }))).code).toBe('INVALID_INPUT');
});

test('a text of 1 MB in a name is refused, a body beyond the limit not even read', async () => {
  const name = 'x'.repeat(1_000_000);
  expect((await ann.post('/secured/resources', snippet('big', { name }))).code).toBe('INVALID_INPUT');
  expect((await ann.patch(`/secured/users/${ann.id}`, { fullName: name })).code).toBe('INVALID_INPUT');
  const huge = await ann.post('/secured/resources', snippet('huge', { value: 'x'.repeat(33 * 1024 * 1024) }));
  expect([huge.status, huge.code]).toEqual([413, 'TOO_LARGE']);
  const stranger = await new Client(service.url).post('/secured/resources', 'x'.repeat(33 * 1024 * 1024));
  expect(stranger.code).toBe('AUTH_NO_TOKEN');
});

describe('pages', () => {
  test('of the program may read every answer, errors too; web sites may not', async () => {
    const reader = async (origin: string, path: string) =>
      (await new Client(service.pagesUrl).get(path, { origin })).headers.get('access-control-allow-origin');
    expect(await reader('null', '/secured/resources')).toBe('null');
    expect(await reader('file://', '/nowhere')).toBe('file://');
    expect(await reader('https://example.org', '/secured/resources')).toBeNull();

    const preflight = await new Client(service.pagesUrl).send('OPTIONS', '/secured/resources', undefined, {
      origin: 'null',
      'access-control-request-method': 'PUT',
      'access-control-request-headers': 'authorization,x-language',
    });
    expect(preflight.status).toBe(204);
    expect(preflight.headers.get('access-control-allow-headers')).toBe('authorization,x-language');
    expect(preflight.headers.get('access-control-allow-methods')).toContain('PATCH');
  });

  test('of web sites change nothing, not even by a request that browsers send without asking', async () => {
    const account = {
      email: 'site@example.org',
      password: PASSWORD,
      confirmPassword: PASSWORD,
      fullName: 'A Web Site',
      acceptedPrivacyPolicy: true,
    };
    const bare = new URL(service.url).origin;
    const signUp = (origin: string | null, url = bare) =>
      new Client(url).post('/users', account, { ...(origin && { origin }), 'content-type': 'text/plain' });
    // A site gives "null" as its origin when it likes; other users of this computer give none.
    for (const origin of ['https://example.org', 'null', 'file://', bare, null])
      expect((await signUp(origin)).code, String(origin)).toBe('FORBIDDEN');
    expect((await signUp('null', service.pagesUrl.replace(/.$/, 'x'))).status).not.toBe(201);
    expect((await signUp('null', service.pagesUrl)).status).toBe(201);
  });

  test('that reach this port under a name of their own are refused', async () => {
    const headers = { host: 'evil.example:80', origin: 'http://evil.example:80' };
    for (const address of [
      `${service.url}/api/v1/users`,
      `${new URL(service.url).origin}/api/v1/account/x`,
    ]) {
      const answer = await new Promise<IncomingMessage>((resolve, reject) =>
        request(address, { headers }, resolve).on('error', reject).end(),
      );
      answer.resume();
      expect([answer.statusCode, answer.headers['access-control-allow-origin']]).toEqual([403, undefined]);
    }
  });
});

test('a disk that takes no more writes keeps nobody from reading', async () => {
  const { db } = service.service;
  // Long enough ago for the next use to be noted.
  db.change("UPDATE sign_ins SET last_used_at = '2026-12-01T00:00:00.000Z'");
  const later = new Client(service.url);
  db.change('PRAGMA query_only = 1');
  const seen = [
    await ann.get('/secured/resources/sync'),
    await ann.post('/secured/execute-resource', { resourceKeyIdentifier: ';hello' }),
    await later.post('/token/refresh', { refreshToken: ann.refreshToken }),
    await ann.post('/secured/resources', snippet('lost')),
  ].map(({ status }) => status);
  db.change('PRAGMA query_only = 0');
  expect(seen).toEqual([200, 200, 200, 500]);
  expect((await ann.post('/secured/resources', snippet('kept'))).status).toBe(201);
  logged.length = 0;
});

test('tests can slow requests down, fail them or cut them off', async () => {
  const status = async () => (await ann.get('/secured/sessions')).status;
  disturbance = { status: 503 };
  expect(await status()).toBe(503);
  disturbance = { drop: true };
  await expect(status()).rejects.toThrow();
  disturbance = { delayMs: 100 };
  const before = performance.now();
  expect(await status()).toBe(200);
  expect(performance.now() - before).toBeGreaterThan(95);
  disturbance = undefined;
});
