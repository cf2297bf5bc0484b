/** Every record that can be open on two computers at once: neither takes back what the other has changed. */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type Client, snippet } from './testing/client.ts';
import { PASSWORD, startTestService, type TestService } from './testing/startTestService.ts';

let service: TestService;
let root: Client;

beforeAll(async () => {
  service = await startTestService({
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  root = await service.signIn('root@example.org');
});
afterAll(() => service.stop());

const company = async () => {
  const { data } = await root.get('/secured/companies');
  if (data[0]) return (await root.get(`/secured/admin/companies/${data[0].id}`)).data;
  const details = { name: 'Globex', company_admin_user_id: root.id, address: 'Old Street' };
  return (await root.post('/secured/admin/companies', details)).data;
};

interface Case {
  /** Where it is made; a function, where it is there already. */
  record: readonly [path: string, body: object] | (() => Promise<{ id: number }>);
  /** Method and address of a change, if not that of the record itself. */
  save?: string;
  /** What is changed on one computer and on the other, and a third value for the first. */
  fields: [one: object, other: object | null, again: object];
  /** A switch or a choice: the later one holds. */
  isChoice?: true;
}

const example = { name: 'Thanks', type: 'text', value: '<p>Thanks</p>', tag: ['mail'], categoryId: 1 };
const account = async () => (await root.get(`/secured/users/${root.id}`)).data;

const records: Record<string, Case> = {
  'a snippet': {
    record: ['/secured/resources', snippet('two')],
    fields: [{ name: 'New name' }, { value: '<p>New text</p>' }, { name: 'Another name' }],
  },
  'an AI command': {
    record: ['/secured/ai/commands', { name: 'Short', command: 'Shorten', modelTier: 'balanced' }],
    fields: [{ name: 'Shorter' }, { command: 'Shorten it well' }, { name: 'Brief' }],
  },
  'a mail template': {
    record: ['/secured/emails', { name: 'News', value: '<p>News</p>' }],
    save: 'PATCH /secured/emails/:id',
    fields: [{ value: '<p>Good news</p>' }, { name: 'Our news' }, { value: '<p>Bad news</p>' }],
  },
  'a note on a release': {
    record: ['/secured/changelogs', { title: 'One', version: '1', date: '2026-01-01', description: 'x' }],
    fields: [{ description: 'y' }, { title: 'Two' }, { description: 'z' }],
  },
  'an offered hotkey': {
    record: ['/secured/admin/triggers', { type: 'hotkey', name: 'F5', hotkey: 'F5', recommended: true }],
    fields: [{ name: 'F6' }, { hotkey: 'F6' }, { name: 'F7' }],
  },
  'a suggested example': {
    record: ['/secured/resource-examples', example],
    save: 'PATCH /secured/resource-examples/:id',
    fields: [{ value: '<p>Thank you</p>' }, { tag: ['polite'] }, { value: '<p>Thx</p>' }],
  },
  'an example under review': {
    record: ['/secured/resource-examples', example],
    save: 'PATCH /secured/admin/resource-examples/:id',
    fields: [{ value: '<p>Thank you</p>' }, { name: 'Thank you' }, { value: '<p>Thx</p>' }],
  },
  'a company, in its own details': {
    record: company,
    save: 'PUT /secured/update-own-company/:id',
    fields: [{ description: 'We make things' }, { address: 'New Street' }, { description: 'We sell' }],
  },
  'a company, in the console': {
    record: company,
    save: 'PUT /secured/admin/companies/:id',
    fields: [{ name: 'Initech' }, { phoneNumber: '+49 1' }, { name: 'Hooli' }],
  },
  'a team': {
    record: ['/secured/teams', { name: 'Help' }],
    fields: [{ name: 'Aid' }, null, { name: 'Rescue' }],
  },
  'a folder': {
    record: ['/secured/resource-folders', { name: 'Mail' }],
    fields: [{ name: 'Letters' }, null, { name: 'Post' }],
  },
  'an account': {
    record: account,
    save: 'PATCH /secured/users/:id',
    fields: [{ language: 'de' }, { fullName: 'Root the Great' }, { language: 'fr' }],
    isChoice: true,
  },
  'trigger switches': {
    record: account,
    save: 'PATCH /secured/users/:id',
    fields: [
      { triggersState: { suggestFlags: { recall: false, tuning: { minLetters: 2 } } } },
      { triggersState: { aiEnhanceTrigger: false, suggestFlags: { tuning: { recallMinWords: 4 } } } },
      { triggersState: { suggestFlags: { recall: true } } },
    ],
    isChoice: true,
  },
};

describe.each(Object.entries(records))('%s', (_, { record, save, fields, isChoice }) => {
  test('keeps what two computers have changed', async () => {
    const opened =
      typeof record === 'function' ? await record() : (await root.post(record[0], record[1])).data;
    const [method = '', path = ''] = (
      save ?? `PUT ${typeof record === 'function' ? '' : record[0]}/:id`
    ).split(' ');
    // Both have it open as it was at first.
    const send = (changes: object) =>
      root.send(method, path.replace(':id', opened.id), { ...changes, expectedUpdatedAt: opened.updatedAt });
    const [one, other, again] = fields;
    expect((await send(one)).status).toBe(200);
    if (other) {
      const { status, data } = await send(other);
      expect(status).toBe(200);
      expect(data).toMatchObject(one);
      expect(data).toMatchObject(other);
      const left = Object.keys(opened).filter(
        (name) => !(name in one) && !(name in other) && !/[uU]pdated|Time/.test(name),
      );
      for (const name of left) expect(data[name], name).toEqual(opened[name]);
    }
    const late = await send(again);
    if (isChoice) expect(late.data).toMatchObject(again);
    else {
      expect([late.status, late.code]).toEqual([409, 'VERSION_CONFLICT']);
      expect(late.body.current).toMatchObject(one);
      const seen = { ...again, expectedUpdatedAt: late.body.current.updatedAt };
      expect((await root.send(method, path.replace(':id', opened.id), seen)).data).toMatchObject(again);
    }
  });
});

test('a folder holds what both have put there, without what one has taken out', async () => {
  const folder = (await root.post('/secured/resource-folders', { name: 'Shared' })).data.id;
  const create = async (key: string) => (await root.post('/secured/resources', snippet(key))).data.id;
  const [old, one, other] = [await create('f0'), await create('f1'), await create('f2')];
  const change = async (body: object) =>
    (await root.put(`/secured/bulk-resources-to-folder/${folder}`, body)).data.map(
      ({ id }: { id: number }) => id,
    );
  expect(await change({ added: [old] })).toEqual([old]);
  await change({ added: [one], removed: [old] });
  expect(await change({ added: [other] })).toEqual([one, other]);
  await root.put(`/secured/resources/${one}`, { name: 'New name' });
  expect((await root.get(`/secured/resources/${one}`)).data.resource_folders_ids).toEqual([folder]);
});

test('of the versions of the program each keeps its newest', async () => {
  const save = (body: unknown) => root.put('/secured/app-versions', body);
  await save([
    { env: 'production', version: '1' },
    { env: 'beta', version: '1' },
  ]);
  await save({ changed: { production: { env: 'stable', version: '2' } } });
  expect((await save({ changed: { beta: { env: 'beta', version: '3' } } })).data).toEqual([
    { env: 'stable', version: '2' },
    { env: 'beta', version: '3' },
  ]);
  expect((await save([])).status).toBe(400);
});

test('nothing is accepted for everybody that was changed since it was read', async () => {
  const ann = await service.signUp('ann');
  const read = (await ann.post('/secured/resource-examples', example)).data;
  await ann.patch(`/secured/resource-examples/${read.id}`, { value: '<p>Something else</p>' });
  const accept = (expectedUpdatedAt: string) =>
    root.patch(`/secured/admin/resource-examples/${read.id}`, { status: 'active', expectedUpdatedAt });
  const { code, body } = await accept(read.updatedAt);
  expect(code).toBe('VERSION_CONFLICT');
  expect((await accept(body.current.updatedAt)).data).toMatchObject({
    status: 'active',
    value: '<p>Something else</p>',
  });
});

test('one key for two hotkeys is refused, and an old pair of them is in nobody’s way', async () => {
  const ann = await service.signUp('hotkeys');
  const save = (changes: object) => ann.patch(`/secured/users/${ann.id}`, changes);
  await save({ hotkey: 'CommandOrControl+F6', previewHotkey: 'CommandOrControl+F8' });
  expect((await save({ previewHotkey: 'commandorcontrol + f6' })).code).toBe('CONFLICT');
  const { db } = service.service;
  const key = 'CommandOrControl+F6';
  db.change(
    `UPDATE accounts SET settings = json_set(settings, '$.previewHotkey', '${key}') WHERE id = ?`,
    ann.id,
  );
  expect((await save({ playSound: false, hotkey: key, previewHotkey: key })).status).toBe(200);

  const command = { name: 'One', command: 'Do it', keybind: key };
  const { id } = (await ann.post('/secured/ai/commands', command)).data;
  const twin = (await ann.post('/secured/ai/commands', { ...command, keybind: null })).data.id;
  expect((await ann.put(`/secured/ai/commands/${twin}`, { keybind: key })).code).toBe('CONFLICT');
  db.change('UPDATE ai_commands SET keybind = ? WHERE id = ?', key, twin);
  expect((await ann.put(`/secured/ai/commands/${id}`, { ...command, name: 'Two' })).data.name).toBe('Two');
});
