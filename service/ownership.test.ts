import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { poolFor, settleRun } from './ai/credits.ts';
import { routes } from './routes.ts';
import { type Client, snippet } from './testing/client.ts';
import { PASSWORD, startTestService, type TestService } from './testing/startTestService.ts';

let service: TestService;
let ann: Client;
let bob: Client;

beforeAll(async () => {
  service = await startTestService({
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  ann = await service.signUp('ann');
  bob = await service.signUp('bob');
  // Each runs a company, so that Bob's rights end only where Ann's rows begin.
  const root = await service.signIn('root@example.org');
  for (const { id } of [ann, bob])
    await root.post('/secured/admin/companies', { name: `Company ${id}`, company_admin_user_id: id });
});
afterAll(() => service.stop());

/** All that the service knows. */
const everything = () => {
  const { db } = service.service;
  return db
    .all<{ name: string }>("SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite%'")
    .map(({ name }) => [name, db.all(`SELECT * FROM ${name}`)]);
};

interface Resource {
  /** Ann makes one and answers its id. */
  make(): Promise<number | string>;
  /** What Bob then tries with it: an address of the route table and a body. */
  tries: [address: string, body?: (id: number | string) => unknown][];
}

const made = async (path: string, body: unknown) => (await ann.post(path, body)).data.id as number;
const theft = { email: 'ann@example.org', userId: 1, user_id: 1 };

const resources: Record<string, Resource> = {
  accounts: {
    make: async () => ann.id,
    tries: [
      ['GET /secured/users/:id'],
      ['PATCH /secured/users/:id', () => ({ fullName: 'Stolen' })],
      ['PUT /secured/users/:id', () => ({ fullName: 'Stolen', ...theft })],
      ['GET /secured/users/:id/credits'],
      ['GET /secured/statistics/:id'],
      [
        'POST /secured/users/delete-own/:id',
        () => ({ ...theft, password: PASSWORD, confirmPassword: PASSWORD, reason_code: 'other' }),
      ],
    ],
  },
  snippets: {
    make: () => made('/secured/resources', snippet('mine')),
    tries: [
      ['GET /secured/resources/:id'],
      ['PUT /secured/resources/:id', () => snippet('stolen', theft)],
      ['DELETE /secured/resources/:id'],
      ['POST /secured/resources-restore/:id', () => theft],
      ['DELETE /secured/delete-multiple-resources?resourceIds=:id'],
    ],
  },
  folders: {
    make: () => made('/secured/resource-folders', { name: 'Private' }),
    tries: [
      ['PUT /secured/resource-folders/:id', () => ({ name: 'Stolen', ...theft })],
      ['DELETE /secured/resource-folders/:id'],
      ['POST /secured/resource-folders-restore/:id'],
      ['DELETE /secured/delete-multiple-resource-folders?resourceIds=:id'],
      ['PUT /secured/bulk-resources-to-folder/:id', () => []],
      ['POST /secured/resources', (id) => snippet('inside', { resource_folders_ids: [id] })],
    ],
  },
  'AI commands': {
    make: () => made('/secured/ai/commands', { name: 'Private', command: 'Shorten' }),
    tries: [
      ['GET /secured/ai/commands/:id'],
      ['PUT /secured/ai/commands/:id', () => ({ name: 'Stolen', command: 'Lengthen', ...theft })],
      ['DELETE /secured/ai/commands/:id'],
    ],
  },
  'AI runs': {
    make: async () => {
      const pool = poolFor(service.service, ann.id, 'user');
      const run = { featureType: 'ai_chat', status: 'completed' } as const;
      return settleRun(service.service, pool, 'ai', run).usageId;
    },
    tries: [['DELETE /secured/ai-usage/my-usage/:id']],
  },
  'suggested examples': {
    make: () =>
      made('/secured/resource-examples', {
        name: 'Private',
        type: 'text',
        value: 'Private',
        tag: ['private'],
        categoryId: 1,
      }),
    tries: [
      [
        'PATCH /secured/resource-examples/:id',
        () => ({ name: 'Stolen', type: 'text', value: 'Stolen', tag: ['x'], categoryId: 1, ...theft }),
      ],
      ['DELETE /secured/resource-examples/:id'],
    ],
  },
  tickets: {
    make: () => made('/secured/tickets', { title: 'Private', message: 'Help', type: 'diagnostics' }),
    tries: [
      ['GET /secured/tickets/:id'],
      ['DELETE /secured/tickets/:id'],
      ['PATCH /secured/admin/tickets/:id', () => ({ unread: false })],
      ['POST /secured/messages', (ticket_id) => ({ ticket_id, message: 'Mine', ...theft })],
    ],
  },
  teams: {
    make: () => made('/secured/teams', { name: 'Private team' }),
    tries: [
      ['GET /secured/teams/:id'],
      ['PUT /secured/teams/:id', (teamId) => ({ teamId, name: 'Stolen', ...theft })],
      ['DELETE /secured/teams/:id'],
      ['POST /secured/exit-team/:id'],
      ['GET /secured/team-users?teamId=:id'],
      ['GET /secured/team-users-count?teamId=:id'],
      ['POST /secured/team-users', (teamId) => ({ teamId, email: 'bob@example.org', teamLeaderId: 1 })],
      ['POST /secured/resources', (teamId) => snippet('inside', { teamId })],
    ],
  },
  'company teams': {
    make: () => made('/secured/company-teams', { name: 'Private team' }),
    tries: [
      ['GET /secured/company-teams/:id'],
      ['PUT /secured/company-teams/:id', (teamId) => ({ teamId, name: 'Stolen', ...theft })],
      ['DELETE /secured/company-teams/:id'],
      ['POST /secured/company-team-users', (teamId) => ({ teamId, email: 'bob@example.org' })],
    ],
  },
  'team members': {
    make: async () => {
      const teamId = await made('/secured/teams', { name: 'Another team' });
      return made('/secured/team-users', { teamId, email: 'carl@example.org' });
    },
    tries: [
      ['DELETE /secured/team-users/:id'],
      ['DELETE /secured/company-team-users/:id'],
      ['POST /secured/accept-invitation/:id', () => ({ status: 'ACCEPTED' })],
      ['DELETE /secured/invitations/:id'],
    ],
  },
  'company invitations': {
    make: () => made('/secured/invitations', { email: 'dora@example.org' }),
    tries: [
      ['POST /secured/accept-invitation/:id', () => ({ status: 'ACCEPTED' })],
      ['DELETE /secured/invitations/:id'],
    ],
  },
  referrals: {
    make: async () =>
      service.service.db.insert('referrals', {
        user_id: ann.id,
        friend_email: 'friend@example.org',
        created_at: '',
        updated_at: '',
      }),
    tries: [['DELETE /secured/referrals/:id']],
  },
  companies: {
    make: async () => (await ann.get(`/secured/users/${ann.id}`)).data.companyId,
    tries: [
      ['GET /secured/companies/:id/credits'],
      ['GET /secured/admin/companies/:id'],
      ['PUT /secured/update-own-company/:id', () => ({ industry: 'Theft' })],
      ['POST /secured/exit-company/:id', () => theft],
    ],
  },
  'company people': {
    make: () =>
      made('/secured/company-users', {
        email: 'emil@example.org',
        password: PASSWORD,
        confirmPassword: PASSWORD,
        fullName: 'Emil Example',
      }),
    tries: [
      ['GET /secured/company-users/:id'],
      ['PUT /secured/company-users/:id', () => ({ fullName: 'Stolen' })],
      ['PUT /secured/update-company-user-property/:id', () => ({ fullName: 'Stolen' })],
      ['DELETE /secured/company-users/:id?force=true'],
      ['POST /secured/remove-user-from-company/:id', () => ({ companyId: 1 })],
    ],
  },
};

describe.each(Object.entries(resources))("another account's %s", (_, { make, tries }) => {
  test('can be neither read nor changed', async () => {
    const id = await make();
    const before = everything();
    for (const [address, body] of tries) {
      const [method = '', path = ''] = address.split(' ');
      const { status } = await bob.send(method, path.replace(':id', String(id)), body?.(id));
      expect.soft([403, 404], `${address} answered ${status}`).toContain(status);
      if (path.startsWith('/secured/users/')) expect.soft(status, address).toBe(403);
    }
    expect(everything()).toEqual(before);
  });
});

test('every address with an id is tried above, or needs no owner', () => {
  const tried = Object.values(resources).flatMap(({ tries }) =>
    tries.map(([address]) => address.split('?')[0]),
  );
  const others = [
    // Answers false for a foreign id as for an unknown one: see below.
    'DELETE /secured/sessions/:id',
    // These belong to everybody.
    'GET /secured/changelogs/:id',
    'GET /secured/resource-categories/:id',
  ];
  const addresses = routes
    .filter(({ path, access }) => path.includes(':') && access === 'user')
    .map(({ method, path }) => `${method} ${path}`);
  expect(addresses.filter((address) => !tried.includes(address)).toSorted()).toEqual(others.toSorted());
});

test('what administrators may do is refused to everybody else, before anything is read', async () => {
  const before = everything();
  for (const { method, path, access } of routes) {
    if (access !== 'admin') continue;
    const { status } = await bob.send(method, path.replace(/:\w+/, '1'), method === 'GET' ? undefined : {});
    expect.soft(status, `${method} ${path}`).toBe(403);
  }
  expect(everything()).toEqual(before);
  const open = routes.filter(
    ({ path, access }) => /^\/secured\/(admin|emails)|^\/metrics/.test(path) && access !== 'admin',
  );
  // The people of a company read its record, a ticket's author marks it as read.
  expect(open.map(({ method, path }) => `${method} ${path}`)).toEqual([
    'GET /secured/admin/companies/:id',
    'PATCH /secured/admin/tickets/:id',
  ]);
});

/** What makes a row, with the text that tells whose it is. */
const creations: Record<string, (text: string, client: Client) => Promise<object> | object> = {
  'POST /secured/resources': (text) => snippet('any', { name: text }),
  'POST /secured/resource-folders': (text) => ({ name: text }),
  'POST /secured/resource-examples': (text) => ({
    name: text,
    type: 'text',
    value: text,
    tag: ['any'],
    categoryId: 1,
  }),
  'POST /secured/ai/commands': (text) => ({ name: text, command: text }),
  'POST /secured/teams': (text) => ({ name: text }),
  'POST /secured/company-teams': (text) => ({ name: text }),
  'POST /secured/team-users': async (text, client) => ({
    email: `${text}@example.org`,
    teamId: (await client.post('/secured/teams', { name: text })).data?.id ?? 0,
  }),
  'POST /secured/company-team-users': async (text, client) => ({
    email: `${text}@example.org`,
    teamId: (await client.post('/secured/company-teams', { name: text })).data?.id ?? 0,
  }),
  'POST /secured/company-users': (text) => ({
    email: `${text}@example.org`,
    fullName: text,
    password: PASSWORD,
    confirmPassword: PASSWORD,
  }),
  'POST /secured/invitations': (text) => ({ email: `${text}@example.org` }),
  'POST /secured/tickets': (text) => ({ title: text, message: text, type: 'other' }),
  'POST /secured/messages': async (text, client) => ({
    message: text,
    ticket_id: (await client.post('/secured/tickets', { title: text, message: text, type: 'other' })).data.id,
  }),
  'POST /secured/referrals': (text) => ({ friendEmail: `${text}@example.org` }),
};

/** The next row of each table gets the same number: a key that stands for a number alone then finds another row. */
const alignIds = () => {
  const { db } = service.service;
  db.change('UPDATE sqlite_sequence SET seq = (SELECT max(seq) FROM sqlite_sequence) + 100');
};

test('a repeated creation answers nothing that its caller may not read', async () => {
  const root = await service.signIn('root@example.org');
  const newcomer = async (name: string) => {
    const client = await service.signUp(name);
    await root.post('/secured/admin/companies', { name, company_admin_user_id: client.id });
    return client;
  };
  const make = async (client: Client, address: string, text: string, key: string) =>
    client.post(address.split(' ')[1]!, await creations[address]!(text, client), { 'idempotency-key': key });
  const addresses = Object.keys(creations);
  for (const [at, address] of addresses.entries()) {
    const [owner, other] = [await newcomer(`owner${at}`), await newcomer(`other${at}`)];
    alignIds();
    await make(owner, address, `hidden${at}`, 'owner');
    for (const first of addresses) await make(other, first, `own${at}`, first);
    for (const first of addresses) {
      const { body } = await make(other, address, `own${at}`, first);
      expect.soft(JSON.stringify(body), `${address} after ${first}`).not.toMatch(/hidden|owner/);
    }
  }

  const makesNothing = [
    ...['resources/return', 'resources/export', 'resources/heal-starter-prefixes', 'resource-folders/export'],
    ...['resources-import/preview', 'resources-import/ai-preview', 'resources-import/commit'],
    ...['users/resend-activate-account', 'sessions/revoke-others', 'watch-resources-email'],
    ...['statistics/increment', 'tutorial-outcome', 'ai/run-command', 'ai/chat', 'whisper/transcribe'],
    'remove-user-sse',
  ].map((path) => `POST /secured/${path}`);
  const posts = routes
    .filter(({ method, path, access }) => method === 'POST' && access === 'user' && !path.includes(':'))
    .map(({ method, path }) => `${method} ${path}`);
  expect(posts.toSorted()).toEqual([...addresses, ...makesNothing].toSorted());
});

test('who has left a team is not answered with what they once wrote for it', async () => {
  const teamId = await made('/secured/teams', { name: 'Left behind' });
  const { id } = (await ann.post('/secured/team-users', { teamId, email: bob.email })).data;
  await bob.post(`/secured/accept-invitation/${id}`, { status: 'ACCEPTED' });
  const write = () =>
    bob.post('/secured/resources', snippet('for', { teamId }), { 'idempotency-key': 'for' });
  const written = await write();
  expect(written.status).toBe(201);
  await ann.put(`/secured/resources/${written.data.id}`, { ...written.data, value: 'Changed since' });
  const guide = { action: 'saved', resourceId: String(written.data.id) };
  expect((await bob.patch('/secured/onboarding-guide', guide)).data.resource.key).toBe('for');
  await ann.delete(`/secured/team-users/${id}`);
  expect((await write()).status).toBe(404);
  expect((await bob.get('/secured/onboarding-guide')).data.resource).toBeNull();
});

test("lists, counts, exports and the sync never hold another account's rows", async () => {
  await made('/secured/resources', snippet('secret'));
  for (const path of [
    `/secured/resources?all=true&userId=${ann.id}`,
    `/secured/resources?companyId=1&userId=${ann.id}`,
    `/secured/resources/sync?userId=${ann.id}&scope=all`,
    `/secured/resource-folders?userId=${ann.id}`,
    `/secured/resource-examples?userId=${ann.id}`,
  ])
    expect(JSON.stringify((await bob.get(path)).body)).not.toMatch(/secret|Private|mine/);
  expect((await bob.get(`/secured/resources-count?userId=${ann.id}`)).data).toBe(2);
  expect((await bob.post('/secured/resources/export')).body).not.toContain('secret');
  const execution = { userId: ann.id, resourceKeyIdentifier: ';secret', accessToken: bob.accessToken };
  expect((await bob.post('/secured/execute-resource', execution)).status).toBe(404);
});

test("another account's sign-in can't be ended", async () => {
  const { current } = (await ann.get('/secured/sessions')).data;
  expect((await bob.delete(`/secured/sessions/${current}`)).data).toEqual({ revoked: false });
  expect((await ann.get('/secured/sessions')).status).toBe(200);
});

test('events reach only the accounts that they concern', async () => {
  const [own, foreign] = [await ann.listen(), await bob.listen()];
  await made('/secured/resources', snippet('event'));
  await expect.poll(() => own.events.map(({ name }) => name)).toContain('resource_changed');
  expect(foreign.events.map(({ name }) => name)).not.toContain('resource_changed');
});
