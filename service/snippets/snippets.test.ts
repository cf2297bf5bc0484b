import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type Client, snippet } from '../testing/client.ts';
import { startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let ann: Client;

beforeAll(async () => {
  service = await startTestService();
  ann = await service.signUp('ann');
});
afterAll(() => service.stop());

const create = async (key: string, changes = {}) => {
  const { status, data, body } = await ann.post('/secured/resources', snippet(key, changes));
  expect(body.message).toBeUndefined();
  expect(status).toBe(201);
  return data;
};

const picture = (letters: number) => `<p>A <img src="data:image/png;base64,${'A'.repeat(letters)}"></p>`;

test.each([
  ['a key with a space', { key: 'two words' }],
  ['a new key of 25 letters', { key: 'x'.repeat(25) }],
  ['letters in the prefix', { prefix: ';a' }],
  ['nine symbols in the prefix', { prefix: ';'.repeat(9) }],
  ['a name of one letter', { name: 'n' }],
  ['100,001 characters', { type: 'code', value: 'x'.repeat(100_001) }],
  ['100,001 characters of text', { value: `<p>${'x'.repeat(100_001)}</p>` }],
  ['an unknown type', { type: 'script' }],
  ['two million letters of tags', { value: '<b></b>'.repeat(300_000) }],
  ['tags dressed up as a picture', { value: `<img src="data:image/${'<b></b>'.repeat(300_000)}">` }],
  ['pictures of more than ten million letters', { value: picture(10_000_001) }],
])('refuses %s', async (_, changes) => {
  expect((await ann.post('/secured/resources', snippet('fine', changes))).code).toBe('INVALID_INPUT');
});

test('a creation that is sent again, since its answer got lost, makes no second snippet', async () => {
  const send = (key: string) => ann.post('/secured/resources', snippet('lost'), { 'idempotency-key': key });
  const [first, again, other] = [await send('form-1'), await send('form-1'), await send('form-2')];
  expect([again.status, again.data]).toEqual([201, first.data]);
  expect(other.data.id).not.toBe(first.data.id);
  await ann.delete(`/secured/resources/${first.data.id}`);
  await ann.delete(`/secured/resources/${first.data.id}?force=true`);
  expect((await send('form-1')).data.key).toBe('lost');
});

test('what another computer has just restored is not deleted for good', async () => {
  const { id } = (await ann.post('/secured/resources', snippet('back'))).data;
  expect((await ann.delete(`/secured/resources/${id}?force=true`)).status).toBe(400);
  await ann.delete(`/secured/resources/${id}`);
  expect((await ann.delete(`/secured/resources/${id}?force=true`)).status).toBe(200);
});

test('markup does not count towards the length of a text', async () => {
  const value = `<p>${'<strong>x</strong>'.repeat(90_000)}</p>`;
  expect((await create('bold', { value })).value).toBe(value);
});

test('what was larger before there were limits can be read, exported, renamed and deleted', async () => {
  await create('photo', { value: picture(5_000_000) });
  const { id } = await create('huge');
  const value = `<p>x${'<b></b>'.repeat(400_000)}</p>`;
  service.service.db.update('snippets', id, { value });
  const { data } = await ann.get(`/secured/resources/${id}`);
  expect(data.value).toBe(value);
  expect((await ann.post('/secured/resources/export')).body).toContain(value);
  const save = async (changes: object) =>
    (await ann.put(`/secured/resources/${id}`, { ...data, expectedUpdatedAt: undefined, ...changes })).status;
  expect(await save({ name: 'Renamed' })).toBe(200);
  expect(await save({ value: `${value}<b></b>` })).toBe(400);
  expect((await ann.delete(`/secured/resources/${id}`)).status).toBe(200);
});

test('an emoji counts as one character of a name, as it does in the form', async () => {
  const name = '😀'.repeat(70);
  expect((await create('smile', { name })).name).toBe(name);
  const longer = await ann.post('/secured/resources', snippet('grin', { name: `${name}!` }));
  expect(longer.code).toBe('INVALID_INPUT');
});

describe('two computers', () => {
  test('the second save of one version is refused and changes nothing', async () => {
    const row = await create('shared');
    const save = (value: string, expectedUpdatedAt: string) =>
      ann.put(`/secured/resources/${row.id}`, { ...snippet('shared', { value }), expectedUpdatedAt });
    const first = await save('<p>first</p>', row.updatedAt);
    expect(first.status).toBe(200);
    const second = await save('<p>second</p>', row.updatedAt);
    expect([second.status, second.code]).toEqual([409, 'VERSION_CONFLICT']);
    expect((await ann.get(`/secured/resources/${row.id}`)).data).toEqual(first.data);
  });

  test('choice lists stay when a save does not mention them', async () => {
    const variableChoices = [{ name: 'who', options: [{ label: 'Team', html: '<b>Team</b>' }] }];
    const row = await create('choice', { variableChoices });
    const { variableChoices: _, ...unchanged } = snippet('choice');
    expect((await ann.put(`/secured/resources/${row.id}`, unchanged)).data.variableChoices).toEqual(
      variableChoices,
    );
    expect(
      (await ann.put(`/secured/resources/${row.id}`, snippet('choice'))).data.variableChoices,
    ).toBeNull();
  });
});

describe('lists', () => {
  test('pages, sorts and searches the whole library', async () => {
    const bob = await service.signUp('bob');
    for (const [key, name] of [
      ['zug', 'Äpfel, süß'],
      ['p_1', 'birnen 100%'],
      ['addr', 'Адрес'],
    ] as const)
      await bob.post('/secured/resources', snippet(key, { name, value: `<p>${key} &amp; <b>so</b>on</p>` }));
    const keys = async (query: string) => {
      const { data, headers } = await bob.get(`/secured/resources?${query}`);
      return [data.map(({ key }: { key: string }) => key).join(' '), headers.get('x-total-count')];
    };
    expect(await keys('orderBy=name&orderDirection=asc')).toEqual(['zug p_1 hello email addr', '5']);
    expect(await keys('orderBy=name&orderDirection=asc&page=1&pageSize=2')).toEqual(['hello email', '5']);
    expect(await keys('orderBy=id;DROP&pageSize=-1')).toEqual(['addr p_1 zug email hello', '5']);
    expect(await keys(`q=${encodeURIComponent('адРЕС')}`)).toEqual(['addr', '1']);
    expect(await keys('q=apfel')).toEqual(['zug', '1']);
    expect(await keys('q=suss')).toEqual(['zug', '1']);
    expect(await keys(`q=${encodeURIComponent('%')}`)).toEqual(['p_1', '1']);
    expect(await keys('q=;zu')).toEqual(['zug', '1']);
    expect(await keys(`q=${encodeURIComponent('& soon')}`)).toEqual(['', '0']);
    expect(await keys(`all=true&q=${encodeURIComponent('P_1 & SOON')}`)).toEqual(['p_1', '1']);
    expect((await bob.get('/secured/resources-count?type=code,terminal')).data).toBe(0);
  });
});

describe('a trigger from the hotkey', () => {
  const resolve = (key: string, headers: Record<string, string> = {}) =>
    ann.send(
      'POST',
      '/secured/execute-resource',
      JSON.stringify({ userId: ann.id, resourceKeyIdentifier: key, accessToken: ann.accessToken }),
      { 'content-type': 'text/plain', authorization: '', ...headers },
    );

  test('is answered with 304 until its snippet changes', async () => {
    const { id } = await create('cond');
    const { lastModified } = (await resolve(';cond')).data.resources[0];
    const again = await resolve(';cond', { 'if-modified-since': lastModified });
    expect(again.status).toBe(304);
    await ann.put(`/secured/resources/${id}`, { value: '<p>new</p>' });
    expect((await resolve(';cond', { 'if-modified-since': lastModified })).status).toBe(200);
  });

  test('prefers the whole trigger, then the bare key, then lower case', async () => {
    await create('dot', { prefix: '' });
    await create('dot', { prefix: '/' });
    const found = async (key: string) =>
      (await resolve(key)).data?.resources.map((row: { prefix: string | null }) => row.prefix ?? '');
    expect(await found('dot')).toEqual(['']);
    expect(await found('/dot')).toEqual(['/']);
    expect(await found('/DOT')).toEqual(['/']);
    const missing = await resolve('constructor');
    expect([missing.status, missing.code]).toEqual([404, 'NOT_FOUND']);
  });
});

describe('starter snippets', () => {
  test('take a prefix that the keyboard can type, but for those that were made one’s own', async () => {
    const eve = await service.signUp('eve');
    const [, email] = (await eve.get('/secured/resources?orderDirection=asc')).data;
    await eve.put(`/secured/resources/${email.id}`, { ...email, name: 'Mine now' });
    const heal = (newPrefix: string, keepPrefixes: string[]) =>
      eve.post('/secured/resources/heal-starter-prefixes', { newPrefix, keepPrefixes });
    expect((await heal('=', [';'])).data).toEqual({ prefix: '=' });
    expect((await heal(',', ['='])).data).toEqual({ prefix: ',', inlinePrefix: ',' });
    const triggers = (await eve.get('/secured/resources?orderDirection=asc')).data.map(
      ({ prefix, key }: { prefix: string; key: string }) => prefix + key,
    );
    expect(triggers).toEqual([',hello', ';email']);
    expect((await heal('', [])).data).toEqual({ prefix: null, inlinePrefix: null });
  });
});
